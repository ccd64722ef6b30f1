/** Asks where a file may be uploaded to. */
import { UploadInitResponse } from '../records/info'
import { aiServer } from '../server-client'

export function uploadInit(name: string, size: number, usage?: string): Promise<UploadInitResponse> {
  const fields = { filesize: size, name, usage }
  return aiServer.sendPostRequest('/v1/storage/upload-init', UploadInitResponse.fromJson, fields)
}
