/**
 * Draws the background pictures of the looks into public/assets/bg, with the browser of the tests:
 * `node tools/make-backgrounds.mjs`. They are quiet on purpose: charts are read on them all day.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findBrowser } from './setup.mjs'

const WIDTH = 720
const HEIGHT = 1440
const TARGET = 'public/assets/bg'

/** The same numbers at every run, so that the pictures do not change by themselves. */
function randomFrom(seed) {
  let state = seed
  return () => {
    state = (state * 1103515245 + 12345) % 2147483648
    return state / 2147483648
  }
}

const ground = (top, bottom) =>
  `<defs><linearGradient id="ground" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>
  <rect width="100%" height="100%" fill="url(#ground)"/>`

/** Fibres and grain of paper. */
const paper = (strength, frequency = '0.012 0.4') =>
  `<filter id="paper"><feTurbulence type="fractalNoise" baseFrequency="${frequency}" numOctaves="4" seed="7"/>
  <feColorMatrix values="0 0 0 0 0.35  0 0 0 0 0.28  0 0 0 0 0.2  0 0 0 ${strength} 0"/></filter>
  <rect width="100%" height="100%" filter="url(#paper)"/>`

/** Ridges one behind the other, each fading into the mist at its foot. */
function mountains({ seed, color, from, to, layers, height, opacity = 0.35 }) {
  const random = randomFrom(seed)
  return Array.from({ length: layers }, (_, layer) => {
    const depth = (layer + 1) / layers
    const base = from + (to - from) * depth
    const waves = Array.from({ length: 6 }, (_, index) => ({
      length: (index + 1) * (0.6 + random()),
      phase: random() * 7,
      height: (height * (0.5 + depth * 0.5)) / (index + 1) ** 1.1,
    }))
    const points = Array.from({ length: 121 }, (_, step) => {
      const x = step / 120
      const y = waves.reduce(
        (sum, wave) => sum + Math.abs(Math.sin(x * wave.length * 3 + wave.phase)) * wave.height,
        0,
      )
      return `${(x * WIDTH).toFixed(1)},${(base - y).toFixed(1)}`
    })
    const id = `m${seed}-${layer}`
    return `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="${base - height * 1.8}" y2="${base + 40}">
      <stop stop-color="${color}" stop-opacity="${(opacity * (0.35 + depth * 0.65)).toFixed(2)}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></linearGradient>
      <polygon fill="url(#${id})" points="0,${base + 40} ${points.join(' ')} ${WIDTH},${base + 40}"/>`
  }).join('')
}

const moon = (x, y, radius, color, glow) =>
  `<radialGradient id="glow"><stop stop-color="${color}" stop-opacity="${glow}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient>
  <circle cx="${x}" cy="${y}" r="${radius * 4}" fill="url(#glow)"/><circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>`

function stars(seed, count, color) {
  const random = randomFrom(seed)
  return Array.from({ length: count }, () => {
    const size = 0.5 + random() ** 6 * 2.4
    return `<circle cx="${(random() * WIDTH).toFixed()}" cy="${(random() * HEIGHT).toFixed()}" r="${size.toFixed(2)}" fill="${color}" opacity="${(0.25 + random() * 0.6).toFixed(2)}"/>`
  }).join('')
}

/** Columns of writing, read from the right. */
function writing(text, { size, color, opacity, gap = 1.7 }) {
  const perColumn = Math.floor((HEIGHT - 120) / (size * 1.15))
  const columns = Math.floor((WIDTH - 60) / (size * gap))
  const signs = Array.from(text.repeat(Math.ceil((perColumn * columns) / text.length)))
  const place = (sign, index) => {
    const x = WIDTH - 40 - Math.floor(index / perColumn) * size * gap - size / 2
    return `<text x="${x}" y="${80 + (index % perColumn) * size * 1.15}" text-anchor="middle">${sign}</text>`
  }
  const written = signs
    .slice(0, perColumn * columns)
    .map(place)
    .join('')
  return `<g font-family="LXGW WenKai" font-size="${size}" fill="${color}" opacity="${opacity}">${written}</g>`
}

function bamboo(seed, color) {
  const random = randomFrom(seed)
  const stalk = x => {
    const width = 12 + random() * 14
    const lean = (random() - 0.5) * 60
    const joints = Array.from({ length: 11 }, (_, index) => {
      const y = HEIGHT - index * 145
      const shift = (lean * index) / 11
      const leaves =
        index > 4
          ? Array.from({ length: 4 }, () => {
              const angle = 20 + random() * 120
              return `<path transform="translate(${x + shift},${y}) rotate(${angle})" d="M0 0q50 -14 ${90 + random() * 50} 0q-60 14 -${90 + random() * 50} 0"/>`
            }).join('')
          : ''
      return `<rect x="${x + shift}" y="${y - 141}" width="${width}" height="138" rx="5"/>${leaves}`
    }).join('')
    return `<g fill="${color}" opacity="${(0.1 + random() * 0.16).toFixed(2)}">${joints}</g>`
  }
  return [40, 130, 560, 640, 690].map(stalk).join('')
}

const WAY =
  '道可道非常道名可名非常名无名天地之始有名万物之母故常无欲以观其妙常有欲以观其徼此两者同出而异名同谓之玄玄之又玄众妙之门'

const PICTURES = {
  'blue-light':
    ground('#EAF2FB', '#D3E3F5') +
    mountains({ seed: 5, color: '#7FA6D0', from: 1250, to: 1440, layers: 3, height: 90 }),
  'green-light':
    ground('#EDF5EA', '#D5E6D2') +
    mountains({ seed: 9, color: '#7BA57C', from: 1250, to: 1440, layers: 3, height: 90 }),
  'ice-wolf-light':
    ground('#E6EEF3', '#F7FAFC') +
    moon(520, 240, 46, '#FFFFFF', 0.8) +
    mountains({ seed: 21, color: '#6F8CA0', from: 800, to: 1400, layers: 5, height: 230 }),
  'shanshui-light':
    ground('#F6F2E8', '#ECE6D6') +
    moon(190, 220, 34, '#EBCBB9', 0.3) +
    mountains({ seed: 3, color: '#4C5A5A', from: 640, to: 1380, layers: 6, height: 170 }) +
    paper(0.12),
  'shanshui2-light':
    ground('#F2F4F1', '#DFE7E2') +
    mountains({ seed: 14, color: '#3F6B66', from: 900, to: 1440, layers: 5, height: 200 }) +
    paper(0.08),
  'wenzi-light':
    ground('#F8F4EA', '#F0E9DA') + writing(WAY, { size: 34, color: '#5A4632', opacity: 0.1 }) + paper(0.1),
  'white-light': ground('#FDFDFC', '#F5F4F1') + paper(0.1, '0.5 0.5'),
  'yuanshan-light':
    ground('#EEF1F6', '#F7F3EC') +
    mountains({ seed: 33, color: '#6C7C99', from: 1050, to: 1440, layers: 4, height: 110 }),
  'shizi-light':
    ground('#F7F3EA', '#EFE8D9') +
    `<text x="50%" y="58%" text-anchor="middle" font-family="LXGW WenKai" font-size="560" fill="#5A4632" opacity="0.08">易</text>` +
    paper(0.1),
  'zhisan-light':
    ground('#F6EFE4', '#EADFCB') +
    Array.from(
      { length: 19 },
      (_, index) =>
        `<path d="M360 1500L${360 + 1000 * Math.sin((index - 9) / 8)} ${1500 - 1000 * Math.cos((index - 9) / 8)}" stroke="#8A6A45" stroke-width="3" opacity="0.16"/>`,
    ).join('') +
    '<circle cx="360" cy="1500" r="1000" fill="none" stroke="#8A6A45" stroke-width="3" opacity="0.16"/><circle cx="360" cy="1500" r="430" fill="none" stroke="#8A6A45" stroke-width="3" opacity="0.16"/>' +
    paper(0.1),
  'cuizhu-light': ground('#F1F6EC', '#DFEAD6') + bamboo(8, '#4F7F4A'),
  'niupizhi-light': ground('#E9D8BC', '#DFCBA9') + paper(0.35, '0.03 0.5'),
  'yueliang-light':
    ground('#E9ECF5', '#F6F1EA') +
    moon(360, 330, 110, '#FFFDF4', 0.9) +
    mountains({ seed: 41, color: '#7D86A3', from: 1200, to: 1440, layers: 3, height: 90 }),
  'xingkong-dark': ground('#05070F', '#0C1326') + stars(4, 420, '#DDE6FF'),
  'xingkong2-dark':
    ground('#0B0713', '#12101F') +
    stars(17, 300, '#F3E6FF') +
    mountains({ seed: 12, color: '#2A2742', from: 1250, to: 1440, layers: 3, height: 120, opacity: 0.9 }),
  'yueliang-dark':
    ground('#05080D', '#101820') +
    stars(28, 120, '#E8EEF5') +
    moon(500, 260, 62, '#3B3D3A', 0.3) +
    mountains({ seed: 44, color: '#1B2A33', from: 1180, to: 1440, layers: 4, height: 130, opacity: 0.9 }),
}

const FONT_FOLDER = 'node_modules/lxgw-wenkai-webfont'
const FONT = readFileSync(`${FONT_FOLDER}/lxgwwenkai-regular.css`, 'utf8').replace(
  /url\('([^']+)'\)/g,
  (_, file) => `url(data:font/woff2;base64,${readFileSync(`${FONT_FOLDER}/${file}`, 'base64')})`,
)

const browser = await chromium.launch({ executablePath: await findBrowser() })
const page = await browser.newPage({ viewport: { width: WIDTH, height: HEIGHT } })
mkdirSync(TARGET, { recursive: true })
for (const [name, drawing] of Object.entries(PICTURES)) {
  await page.setContent(
    `<style>${FONT}body{margin:0}svg{display:block}</style>
    <svg width="${WIDTH}" height="${HEIGHT}">${drawing}</svg>`,
  )
  await page.evaluate(() => document.fonts.ready)
  await page.screenshot({ path: `${TARGET}/${name}.jpg`, type: 'jpeg', quality: 72 })
}
await browser.close()
