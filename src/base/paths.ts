/** The application's directories, and which system it runs on. */
import { type DirectoryKind, device, logger } from '../platform'

const HOME = '.tamso-dev'

let paths: { cachePath: string; documentsPath: string; supportPath: string } | undefined

export const PathHelper = {
  /** Asks the device for its directories, once. One that it cannot give stays an empty text. */
  async init(): Promise<void> {
    if (paths) throw new Error('PathHelper.init has already run.')
    paths = {
      cachePath: await directory('cache'),
      documentsPath: await directory('documents'),
      supportPath: await directory('support'),
    }
  },
  get cachePath(): string {
    return known().cachePath
  },
  get documentsPath(): string {
    return known().documentsPath
  },
  get supportPath(): string {
    return known().supportPath
  },
  /** The application's home directory. It comes into being with the first file written to it. */
  getHomePath(): string {
    return PlatformTool.isAndroid() ? `${known().documentsPath}/${HOME}` : HOME
  },
  /** The page 故障诊断 shows the log that lies there. This version writes none. */
  getLogfilePath(): string {
    return `${PathHelper.getHomePath()}/tamso.log`
  },
}

async function directory(kind: DirectoryKind): Promise<string> {
  try {
    return (await device().directory(kind)).replaceAll('\\', '/')
  } catch (error) {
    logger.error(`The device gives no ${kind} directory`, error)
    return ''
  }
}

function known(): NonNullable<typeof paths> {
  if (!paths) throw new Error('PathHelper.init has not run yet.')
  return paths
}

export const PlatformTool = {
  isAndroid: () => device().operatingSystem === 'android',
  isIOS: () => device().operatingSystem === 'ios',
  isWindows: () => device().operatingSystem === 'windows',
  isLinux: () => device().operatingSystem === 'linux',
  isMacOS: () => device().operatingSystem === 'macos',
  isDesktop: () => PlatformTool.isWindows() || PlatformTool.isLinux() || PlatformTool.isMacOS(),
  /** A page inside the phone's web view counts as the phone, so a browser plays an Android phone too. */
  isDesktopAndWeb: () => PlatformTool.isDesktop(),
  operatingSystem: () => device().operatingSystem,
  operatingSystemVersion: () => device().operatingSystemVersion,
}
