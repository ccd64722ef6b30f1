/** What a browser offers of a phone's services. Each stands in for the phone's as well as a page can. */
import type {
  AlipaySdk,
  Clipboard,
  Clock,
  Connectivity,
  Haptics,
  MicrophonePermission,
  PickedFile,
  PickFilesOptions,
  RandomSource,
  Screen,
  SharedFile,
  Sharing,
  SoundRecorder,
  WeChatSdk,
} from '../device'
import { Lock } from '../lock'
import { logger } from '../logger'

export const browserClock: Clock = {
  now: () => Date.now(),
  civil() {
    const now = new Date()
    return {
      year: now.getFullYear(),
      month: now.getMonth() + 1,
      day: now.getDate(),
      hour: now.getHours(),
      minute: now.getMinutes(),
      second: now.getSeconds(),
    }
  },
}

export const browserRandom: RandomSource = {
  below(limit) {
    // Numbers above the last whole multiple of the limit would favour the small results.
    const fair = 2 ** 32 - (2 ** 32 % limit)
    for (;;) {
      const [number = 0] = crypto.getRandomValues(new Uint32Array(1))
      if (number < fair) return number % limit
    }
  },
  bytes: count => crypto.getRandomValues(new Uint8Array(count)),
  uuid: () => crypto.randomUUID(),
}

export const browserClipboard: Clipboard = {
  writeText: text => navigator.clipboard.writeText(text),
  readText: () => navigator.clipboard.readText(),
}

/** Without a share sheet, a text goes to the clipboard and a file to the downloads. */
export const browserSharing: Sharing = {
  async shareText(text, title) {
    if (await offerToShare({ text, title })) return undefined
    await navigator.clipboard.writeText(text)
    return 'copied'
  },
  async shareFile(file, text) {
    if (!(await offerToShare({ files: [fileOf(file)], text }))) download(file)
  },
  shareTogether: files => offerToShare({ files: files.map(fileOf) }),
  async savePicture(file) {
    download(file)
    // A browser drops the eleventh download within a second, and tells nobody.
    await new Promise(resolve => setTimeout(resolve, 150))
  },
}

const fileOf = ({ bytes, name, type }: SharedFile) => new File([bytes.slice()], name, { type })

/** Answers whether the browser's share sheet took it; closing the sheet counts as taken. */
async function offerToShare(data: ShareData): Promise<boolean> {
  if (!navigator.canShare?.(data)) return false
  try {
    await navigator.share(data)
    return true
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return true
    if (error instanceof DOMException && error.name === 'NotAllowedError') return false
    throw error
  }
}

function download(file: SharedFile): void {
  const address = URL.createObjectURL(new Blob([file.bytes.slice()], { type: file.type }))
  const link = document.createElement('a')
  link.href = address
  link.download = file.name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

const IMPACT_MILLISECONDS = { light: 10, medium: 20, heavy: 40 }

export const browserHaptics: Haptics = {
  async impact(strength) {
    navigator.vibrate?.(IMPACT_MILLISECONDS[strength])
  },
}

export const browserConnectivity: Connectivity = {
  isOnline: () => navigator.onLine,
  subscribe(listener) {
    const tell = () => listener(navigator.onLine)
    addEventListener('online', tell)
    addEventListener('offline', tell)
    return () => {
      removeEventListener('online', tell)
      removeEventListener('offline', tell)
    }
  },
}

export function browserScreen(): Screen {
  let wanted = false
  let wakeLock: WakeLockSentinel | undefined
  // One after another: a lock that is still being asked for could not be given back.
  const order = new Lock()
  const apply = () =>
    order.run(async () => {
      if (!wanted) return wakeLock?.release()
      if (wakeLock || document.visibilityState !== 'visible') return
      wakeLock = await navigator.wakeLock?.request('screen')
      wakeLock?.addEventListener('release', () => {
        wakeLock = undefined
      })
    })
  /** The browser gives the lock up when the page is hidden, and expects to be asked again. */
  const applyAgain = () => {
    apply().catch(error => logger.warn('The screen may go dark', error))
  }
  return {
    keepOn(on) {
      wanted = on
      if (on) document.addEventListener('visibilitychange', applyAgain)
      else document.removeEventListener('visibilitychange', applyAgain)
      return apply()
    },
  }
}

/** A link followed with `noopener`, so that the opened page gets no hold of this one. */
export async function openAddress(address: string): Promise<void> {
  const link = document.createElement('a')
  link.href = address
  link.target = '_blank'
  link.rel = 'noopener noreferrer'
  link.click()
}

export function pickFiles(options: PickFilesOptions): Promise<PickedFile[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = options.accept ?? ''
  input.multiple = options.multiple ?? false
  return new Promise((resolve, reject) => {
    input.addEventListener('cancel', () => resolve([]))
    input.addEventListener('change', () => {
      Promise.all([...(input.files ?? [])].map(file => picked(file, file.name))).then(resolve, reject)
    })
    input.click()
  })
}

async function picked(content: Blob, name: string): Promise<PickedFile> {
  return { name, type: content.type, bytes: new Uint8Array(await content.arrayBuffer()) }
}

const MICROPHONE: MediaStreamConstraints = { audio: true }

const letGo = (stream: MediaStream): void => {
  for (const track of stream.getTracks()) track.stop()
}

async function microphonePermission(): Promise<MicrophonePermission> {
  try {
    const { state } = await navigator.permissions.query({ name: 'microphone' })
    return state === 'granted' ? 'granted' : state === 'denied' ? 'permanentlyDenied' : 'denied'
  } catch (error) {
    // Some browsers tell nothing about the microphone until it is used.
    if (error instanceof TypeError) return 'denied'
    throw error
  }
}

async function requestMicrophone(): Promise<MicrophonePermission> {
  try {
    letGo(await navigator.mediaDevices.getUserMedia(MICROPHONE))
    return 'granted'
  } catch (error) {
    // A missing or busy microphone is no refusal: the recording itself tells of it.
    if (!(error instanceof DOMException && error.name === 'NotAllowedError')) return 'granted'
    const permission = await microphonePermission()
    // The user agrees, and the system does not.
    return permission === 'granted' ? 'restricted' : permission
  }
}

export function browserRecorder(): SoundRecorder {
  let recorder: MediaRecorder | undefined
  let parts: Blob[] = []
  /** Another number with each start and end: a start that had to wait for the user may have been given up since. */
  let turn = 0
  /** Ends the recording and lets the microphone go. */
  const end = async () => {
    turn += 1
    const ending = recorder
    recorder = undefined
    if (!ending) return undefined
    const stopped = new Promise(resolve => ending.addEventListener('stop', resolve))
    if (ending.state !== 'inactive') {
      ending.stop()
      await stopped
    }
    letGo(ending.stream)
    return new Blob(parts, { type: ending.mimeType })
  }
  return {
    permission: microphonePermission,
    requestPermission: requestMicrophone,
    async start() {
      await end()
      turn += 1
      const started = turn
      const stream = await navigator.mediaDevices.getUserMedia(MICROPHONE)
      if (started !== turn) {
        letGo(stream)
        throw new Error('录音已取消')
      }
      parts = []
      recorder = new MediaRecorder(stream)
      recorder.addEventListener('dataavailable', event => parts.push(event.data))
      recorder.start()
    },
    async stop() {
      const sound = await end()
      if (!sound) throw new Error('没有正在进行的录音')
      return picked(sound, sound.type.includes('mp4') ? 'sound.m4a' : 'sound.webm')
    },
    async cancel() {
      await end()
    },
  }
}

/** A page on its own has no vendor's SDK; the phone's shell lends them, see `PhoneShell`. */
export const noWeChat: WeChatSdk = {
  register: async () => false,
  isInstalled: async () => false,
  sendAuth: async () => false,
  pay: async () => false,
  share: async () => false,
  subscribe: () => () => undefined,
}

export const noAlipay: AlipaySdk = {
  isInstalled: async () => false,
  pay: async () => {
    throw new Error('没有安装支付宝')
  },
}
