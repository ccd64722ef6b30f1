/** The one logger. Records go to its outputs, of which the delivered application has none. No secrets go there either. */
export type LogLevel = 'debug' | 'info' | 'warn' | 'error'
export type LogOutput = (level: LogLevel, message: string, error?: unknown) => void

const outputs = new Set<LogOutput>()

function log(level: LogLevel, message: string, error?: unknown): void {
  for (const output of outputs) output(level, message, error)
}

export const logger = {
  debug: (message: string, error?: unknown) => log('debug', message, error),
  info: (message: string, error?: unknown) => log('info', message, error),
  warn: (message: string, error?: unknown) => log('warn', message, error),
  error: (message: string, error?: unknown) => log('error', message, error),
  /** Sends all further records to the output too, until the returned function is called. */
  addOutput(output: LogOutput): () => void {
    outputs.add(output)
    return () => outputs.delete(output)
  },
}

/** Shows all records in the browser's console with `npm start`, and nothing in what is delivered. */
export function logToConsole(): void {
  if (import.meta.env.MODE === 'production') return
  logger.addOutput((level, message, error) => {
    console[level](message, ...(error === undefined ? [] : [error]))
  })
}
