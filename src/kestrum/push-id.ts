/** Text keys that sort in the order of their making: 8 characters of time, 12 of chance. */
const ALPHABET = '-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz'

let lastTime = 0
let lastChance: number[] = []

export function generatePushChildName(now = Date.now()): string {
  if (now === lastTime) increment(lastChance)
  else lastChance = Array.from({ length: 12 }, () => Math.floor(Math.random() * 64))
  lastTime = now
  const time = Array.from({ length: 8 }, (_, index) => Math.floor(now / 64 ** (7 - index)) % 64)
  return [...time, ...lastChance].map(digit => ALPHABET[digit]).join('')
}

/** Within one millisecond the next key is the last one plus one. */
function increment(digits: number[]): void {
  for (let index = digits.length - 1; index >= 0; index--) {
    digits[index] = (digits[index]! + 1) % 64
    if (digits[index] !== 0) return
  }
}
