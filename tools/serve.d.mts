export function serve(options: {
  configuration?: Readonly<Record<string, string>>
  outDir?: string
  port?: number
  strictPort?: boolean
}): Promise<{ address: string; close(): Promise<void> }>
