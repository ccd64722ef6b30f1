/** URL-encoded forms to the notes server: sent once, never kept, and answered with whatever the server said. */
import { decodeJson, logger } from '../base'
import {
  encodeFields,
  exchange,
  type FormFields,
  TransportError,
  type TransportFailure,
  withQuery,
} from './http/transport'
import { notesServer } from './server-client'

/** A failed request, by a code and a text for the user. */
export class NetError extends Error {
  override readonly name = 'NetError'
  readonly code: number
  constructor(code: number, message: string, cause?: unknown) {
    super(message, { cause })
    this.code = code
  }
}

/** Stands for an answer that is not JSON. */
export class BaseEntity {
  readonly message: string
  constructor(message: string) {
    this.message = message
  }
}

export interface FormReply {
  /** An error status arrives here as well: the caller judges the answer. */
  readonly status: number
  readonly data: unknown
}

export interface FormRequest {
  /** The form's fields; a list sends one field for each entry. */
  readonly params?: FormFields
  readonly queryParameters?: FormFields
}

const NET_ERRORS: Readonly<Partial<Record<TransportFailure, readonly [number, string]>>> = {
  refused: [1002, '网络异常，请检查你的网络！'],
  broken: [1002, '网络异常，请检查你的网络！'],
  protocol: [1003, '服务器异常！'],
  timeout: [1004, '连接超时！'],
  cancelled: [1005, '取消请求'],
}

export const FormClient = {
  /** Fails with a `NetError` when no answer came. */
  async requestNetwork(
    method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD',
    path: string,
    { params, queryParameters }: FormRequest = {},
  ): Promise<FormReply> {
    try {
      const url = withQuery(notesServer.url + path, queryParameters)
      const { status, text } = await exchange({
        method,
        url,
        ...(params ? { body: encodeFields(params) } : {}),
      })
      return { status, data: decode(text) }
    } catch (error) {
      const failure = error instanceof TransportError ? NET_ERRORS[error.failure] : undefined
      const [code, message] = failure ?? [9999, '未知异常']
      logger.error(`${method} ${path} failed with code ${code}`, error)
      throw new NetError(code, message, error)
    }
  },
}

function decode(text: string): unknown {
  try {
    return decodeJson(text)
  } catch (error) {
    logger.error('An answer of the notes server is not JSON', error)
    return new BaseEntity('数据解析错误')
  }
}
