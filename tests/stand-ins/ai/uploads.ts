/** The object storage: grants, files in one piece or in several, and the files for everybody to read. */
import type { AiServer } from '../ai-server'
import { Answer, type Request } from '../stand-in'

export function addRoutes(server: AiServer): void {
  const files = new Map<string, Buffer>()
  // The bytes go into the map and, as base64 text, to the server's store. The reading route tries
  // the map first and then the store, under the same `file-` name.
  const keep = (key: string, bytes: Buffer) => {
    files.set(key, bytes)
    server.save(`file-${key}`, bytes.toString('base64'))
  }
  const parts = new Map<string, Buffer[]>()
  // Starting from the clock rather than from 0 keeps keys made after a restart apart from those of
  // files saved before.
  let count = Date.now()

  server.onUser('POST', '/v1/storage/upload-init', (_account, { body }) => {
    const { name } = body as { name: string }
    const key = `${++count}-${encodeURIComponent(name)}`
    // The third part of the token is base64 of a JSON text that names bucket and key, as in
    // "pictures:<key>".
    const policy = Buffer.from(JSON.stringify({ scope: `pictures:${key}` })).toString('base64')
    return { key, bucket: 'pictures', token: `key:sign:${policy}`, url: `${server.address}/files/${key}` }
  })
  server.on('GET', '/files/:key', ({ params }) => {
    // A name with other than Latin letters stands encoded in its key.
    const key = encodeURIComponent(params.key)
    const content = files.get(key) ?? Buffer.from(server.load(`file-${key}`, ''), 'base64')
    return content.length > 0 ? new Answer(200, content) : new Answer(404, { error: 'no such file' })
  })

  server.on('POST', '/', request => {
    const { key } = request.body as { key: string }
    keep(key, fileOf(request))
    return { key }
  })
  const upload = '/buckets/:bucket/objects/:object/uploads'
  server.on('POST', upload, ({ params }) => {
    // The object's name doubles as the upload id, so beginning again for the same object drops the
    // pieces that came before.
    parts.set(params.object, [])
    return { uploadId: params.object, expireAt: count }
  })
  server.on('PUT', `${upload}/:upload/:number`, ({ params, bytes }) => {
    const list = parts.get(params.upload) ?? []
    // Pieces are numbered from 1 and stored by place, so they may arrive in any order, and one
    // sent twice replaces itself.
    list[Number(params.number) - 1] = bytes
    return { etag: params.number, md5: '' }
  })
  server.on('POST', `${upload}/:upload`, ({ params }) => {
    // In these paths the object is the key in base64url; it is decoded so that the file is kept
    // under its plain key.
    const key = Buffer.from(params.object, 'base64url').toString('utf8')
    keep(key, Buffer.concat(parts.get(params.upload) ?? []))
    return { key }
  })
}

/** The file in a multipart form. */
function fileOf({ bytes, headers }: Request): Buffer {
  const boundary = /boundary="?([^";]+)/.exec(headers['content-type'] ?? '')?.[1] ?? ''
  // Searching from `filename=` skips text fields that come before the file. Its content begins
  // after the blank line that ends the part's headers, hence the 4 for two line breaks.
  const start = bytes.indexOf('\r\n\r\n', bytes.indexOf('filename=')) + 4
  // The line break before the boundary belongs to the delimiter and is left out of the file.
  return bytes.subarray(start, bytes.indexOf(`\r\n--${boundary}`, start))
}
