/**
 * The device of the tests: everything in memory, a clock and a random source that the test sets, and a phone that
 * has WeChat, Alipay and a microphone. It records what the application asked of it, in order, in `asked`.
 */
import type {
  AlipaySdk,
  CivilTime,
  Clock,
  Connectivity,
  Device,
  DirectoryKind,
  MicrophonePermission,
  PickedFile,
  PickFilesOptions,
  PictureLimits,
  SharedFile,
  WeChatAnswer,
  WeChatOrder,
  WeChatSdk,
  WeChatShare,
} from '../device'
import type { FileStore } from '../files'
import { FilePreferences } from '../preferences'
import type { SqlDatabase } from '../sql'
import { MemoryFiles } from './memory-files'

export interface Asked {
  readonly operation: string
  readonly details: readonly unknown[]
}

export interface RecordingOptions {
  readonly files?: FileStore
  /** Where the SQLite databases come from; without it, opening one fails. */
  readonly openDatabase?: (fileName: string) => Promise<SqlDatabase>
  /** What the preferences hold at first. */
  readonly preferences?: Readonly<Record<string, string | number | boolean | readonly string[]>>
  /**
   * China standard time; noon on 1 January 2026 when left out.
   */
  readonly now?: CivilTime
}

export class RecordingDevice implements Device {
  readonly operatingSystem = 'android'
  readonly operatingSystemVersion = '14'
  readonly asked: Asked[] = []
  readonly files: FileStore
  readonly preferences: FilePreferences
  readonly clock: RecordingClock
  readonly connectivity = new RecordingConnectivity()
  /** What the clipboard holds. */
  clipboardText = ''
  /** Whether several files can be shared at a time. */
  sharesTogether = false
  /** What the user picks when asked for files; none: the user cancels. */
  filesToPick: PickedFile[] = []
  /** What the microphone hears. */
  sound: PickedFile = { name: 'sound.webm', type: 'audio/webm', bytes: new Uint8Array([1, 2, 3]) }
  readonly wechat: RecordingWeChat
  readonly alipay: AlipaySdk
  alipayAnswer: Readonly<Record<string, string>> = { resultStatus: '9000', memo: '' }
  readonly #openDatabase: RecordingOptions['openDatabase']
  #seed = 1

  constructor(options: RecordingOptions = {}) {
    this.files = options.files ?? new MemoryFiles()
    // Built directly, not through `openPreferences`, as a constructor cannot wait. A preferences
    // file already in `files` is therefore not read, and the first change replaces it with what is
    // held here. The initial values reach the file only with such a change.
    this.preferences = new FilePreferences(this.files, '/support/preferences.json', options.preferences ?? {})
    this.clock = new RecordingClock(
      options.now ?? { year: 2026, month: 1, day: 1, hour: 12, minute: 0, second: 0 },
    )
    this.#openDatabase = options.openDatabase
    // Fields are initialised before the constructor's body runs, so `#record` exists here although
    // it is declared further down.
    this.wechat = new RecordingWeChat(this.#record)
    this.alipay = {
      isInstalled: async () => true,
      // Reads `alipayAnswer` at the time of the call, so a test can replace it at any moment
      // before paying.
      pay: async (order, environment) => {
        this.#record('alipay.pay', order, environment)
        return this.alipayAnswer
      },
    }
  }

  /** The details of every call of one operation, such as "openAddress" or "sharing.shareText". */
  askedFor(operation: string): (readonly unknown[])[] {
    // Optional arguments left out are recorded too: after `shareText('a')` the result for
    // "sharing.shareText" is `[['a', undefined]]`.
    return this.asked.filter(entry => entry.operation === operation).map(entry => entry.details)
  }

  async directory(kind: DirectoryKind): Promise<string> {
    return `/${kind}`
  }

  async openDatabase(fileName: string): Promise<SqlDatabase> {
    if (!this.#openDatabase) throw new Error('This recording device was given no `openDatabase`.')
    return this.#openDatabase(fileName)
  }

  async deleteDatabase(fileName: string): Promise<void> {
    // Only noted; a database opened earlier under this name is left as it is.
    this.#record('deleteDatabase', fileName)
  }

  /** The same numbers in every run of a test. */
  readonly random = {
    // The fraction is at least 0 and below 1, so the result runs from 0 to `limit - 1`. The first
    // draw of a new device is about 0.236, which makes `below(10)` give 2. All three methods share
    // one seed: an additional draw anywhere shifts every later value.
    below: (limit: number): number => Math.floor(this.#nextRandom() * limit),
    bytes: (count: number): Uint8Array => Uint8Array.from({ length: count }, () => this.random.below(256)),
    uuid: (): string => {
      // Draws 32 hexadecimal digits, then fixes two places to give the form of a version 4 UUID:
      // the version digit 4 at index 12, and at index 16 the variant, 8 to 11, written as 8, 9, a
      // or b. The expression sets dashes after 8, 12, 16 and 20 digits.
      const digits = Array.from({ length: 32 }, () => this.random.below(16).toString(16))
      digits[12] = '4'
      digits[16] = (8 + this.random.below(4)).toString(16)
      return digits.join('').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
    },
  }

  /**
   * Leaves no entry in `asked`; a test looks at `clipboardText` instead.
   */
  readonly clipboard = {
    writeText: async (text: string): Promise<void> => {
      this.clipboardText = text
    },
    readText: async (): Promise<string> => this.clipboardText,
  }

  readonly sharing = {
    shareText: async (text: string, title?: string): Promise<'copied' | undefined> => {
      this.#record('sharing.shareText', text, title)
      return undefined
    },
    shareFile: async (file: SharedFile, text?: string) => this.#record('sharing.shareFile', file, text),
    shareTogether: async (files: readonly SharedFile[]) => {
      // A refusal leaves no entry, so `asked` shows only what was really shared together, with one
      // detail for each file.
      if (this.sharesTogether) this.#record('sharing.shareTogether', ...files)
      return this.sharesTogether
    },
    savePicture: async (file: SharedFile) => this.#record('sharing.savePicture', file),
  }

  readonly haptics = {
    impact: async (strength: string) => this.#record('haptics.impact', strength),
  }

  readonly screen = {
    keepOn: async (on: boolean) => this.#record('screen.keepOn', on),
  }

  async openAddress(address: string): Promise<void> {
    this.#record('openAddress', address)
  }

  async pickFiles(options: PickFilesOptions): Promise<PickedFile[]> {
    this.#record('pickFiles', options)
    // Without `multiple` at most the first file is given. An empty list stays empty either way,
    // which is how cancelling looks to the caller.
    return options.multiple ? this.filesToPick : this.filesToPick.slice(0, 1)
  }

  /** Gives the picture as it is. */
  async shrinkPicture(bytes: Uint8Array, limits: PictureLimits): Promise<Uint8Array> {
    // Notes the limits only, not the picture's bytes.
    this.#record('shrinkPicture', limits)
    return bytes
  }

  /**
   * What both permission calls answer. Asking does not change it, and `start` does not look at it;
   * the test sets it.
   */
  microphonePermission: MicrophonePermission = 'granted'

  readonly recorder = {
    permission: async () => this.microphonePermission,
    requestPermission: async () => {
      this.#record('recorder.requestPermission')
      return this.microphonePermission
    },
    start: async () => this.#record('recorder.start'),
    stop: async (): Promise<PickedFile> => {
      this.#record('recorder.stop')
      return this.sound
    },
    cancel: async () => this.#record('recorder.cancel'),
  }

  exit(): void {
    // The process goes on, so code after the call still runs.
    this.#record('exit')
  }

  /**
   * An arrow function, so that it keeps its `this` when handed to `RecordingWeChat` and called
   * there as a plain function. It is a field, not a method, for the same use.
   */
  readonly #record = (operation: string, ...details: unknown[]): void => {
    this.asked.push({ operation, details })
  }

  #nextRandom(): number {
    // `Math.imul` keeps the low 32 bits of the product, and `>>> 0` brings the sum back into 0 to
    // 2 ** 32 - 1, so the quotient never reaches 1. From seed 1 the first step gives 1,664,525 +
    // 1,013,904,223 = 1,015,568,748.
    this.#seed = (Math.imul(this.#seed, 1_664_525) + 1_013_904_223) >>> 0
    return this.#seed / 2 ** 32
  }
}

/** Stands still until the test moves it. It shows China standard time. */
export class RecordingClock implements Clock {
  /**
   * Eight hours in milliseconds, the lead of China standard time over UTC.
   */
  static readonly #OFFSET = 8 * 3_600_000
  #now = 0

  constructor(time: CivilTime) {
    this.setCivil(time)
  }

  now(): number {
    return this.#now
  }

  civil(): CivilTime {
    // Shifts the instant and then reads the UTC fields, so the time zone of the machine running
    // the test has no influence.
    const date = new Date(this.#now + RecordingClock.#OFFSET)
    return {
      year: date.getUTCFullYear(),
      month: date.getUTCMonth() + 1,
      day: date.getUTCDate(),
      hour: date.getUTCHours(),
      minute: date.getUTCMinutes(),
      second: date.getUTCSeconds(),
    }
  }

  set(now: number): void {
    this.#now = now
  }

  setCivil(time: CivilTime): void {
    // The reverse of `civil`: 12:00 becomes the instant 04:00 UTC. `setUTCFullYear` takes the year
    // literally, where `Date.UTC` would read 0 to 99 as 1900 to 1999. Starting from 0 leaves the
    // milliseconds at zero.
    const date = new Date(0)
    date.setUTCFullYear(time.year, time.month - 1, time.day)
    date.setUTCHours(time.hour, time.minute, time.second)
    this.#now = date.getTime() - RecordingClock.#OFFSET
  }

  advance(milliseconds: number): void {
    // Only the reading changes; no timer is set off by it.
    this.#now += milliseconds
  }
}

class RecordingConnectivity implements Connectivity {
  #online = true
  readonly #listeners = new Set<(online: boolean) => void>()

  isOnline(): boolean {
    return this.#online
  }

  subscribe(listener: (online: boolean) => void): () => void {
    // A set holds the same function once, however often it subscribes, and a single unsubscribing
    // removes it.
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  set(online: boolean): void {
    // Set before the listeners are told, so that `isOnline` agrees with what they receive. They
    // are told even when the state is the same as before. The loop runs over a copy, so listeners
    // may subscribe or unsubscribe meanwhile without altering this round.
    this.#online = online
    for (const listener of [...this.#listeners]) listener(online)
  }
}

/** A WeChat that answers at once with what the test has laid ready; without an answer it stays silent. */
export class RecordingWeChat implements WeChatSdk {
  /**
   * Decides only what the calls return; an answer laid ready is delivered in either case.
   */
  installed = true
  signInAnswer: { errCode: number; code?: string } | undefined = { errCode: 0, code: 'wechat-code' }
  paymentAnswer: { errCode: number; message?: string } | undefined = { errCode: 0 }
  readonly #record: (operation: string, ...details: unknown[]) => void
  readonly #listeners = new Set<(answer: WeChatAnswer) => void>()

  constructor(record: (operation: string, ...details: unknown[]) => void) {
    this.#record = record
  }

  async register(appId: string, universalLink?: string): Promise<boolean> {
    this.#record('wechat.register', appId, universalLink)
    return this.installed
  }

  async isInstalled(): Promise<boolean> {
    return this.installed
  }

  async sendAuth(scope: string, state: string): Promise<boolean> {
    this.#record('wechat.sendAuth', scope, state)
    // Sends back the `state` of the request, so a caller that compares the two finds its own. The
    // answer is put together now, and changing `signInAnswer` afterwards does not affect it.
    if (this.signInAnswer) this.answer({ kind: 'auth', state, ...this.signInAnswer })
    return this.installed
  }

  async pay(order: WeChatOrder): Promise<boolean> {
    this.#record('wechat.pay', order)
    if (this.paymentAnswer) this.answer({ kind: 'payment', ...this.paymentAnswer })
    return this.installed
  }

  async share(content: WeChatShare): Promise<boolean> {
    // No answer follows by itself; a test that needs one calls `answer`.
    this.#record('wechat.share', content)
    return this.installed
  }

  subscribe(listener: (answer: WeChatAnswer) => void): () => void {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  /** Hands an answer of WeChat to the subscribers, after the present call has returned. */
  answer(answer: WeChatAnswer): void {
    // The subscribers are looked up when the microtask runs. Subscribing in the same go as
    // `sendAuth` or `pay` is early enough, but after awaiting them it is too late: this microtask
    // was queued before the caller could continue.
    queueMicrotask(() => {
      for (const listener of [...this.#listeners]) listener(answer)
    })
  }
}
