/** A mask as a list of strokes: whatever is shown or saved follows from it. */
import { Store } from '../../base'

export interface Point {
  readonly x: number
  readonly y: number
}

/** Lengths are shares of the picture's width, so that they hold at any size. */
export interface Stroke {
  readonly isEraser: boolean
  readonly width: number
  readonly points: readonly Point[]
}

interface MaskState {
  readonly strokes: readonly Stroke[]
  readonly canUndo: boolean
  readonly canRedo: boolean
}

export class MaskDrawing extends Store<MaskState> {
  #past: (readonly Stroke[])[] = []
  #future: (readonly Stroke[])[] = []

  constructor() {
    super({ strokes: [], canUndo: false, canRedo: false })
  }

  add(stroke: Stroke): void {
    this.#change([...this.state.strokes, stroke])
  }

  clear(): void {
    if (this.state.strokes.length > 0) this.#change([])
  }

  undo(): void {
    const before = this.#past.pop()
    if (!before) return
    this.#future.push(this.state.strokes)
    this.#show(before)
  }

  redo(): void {
    const after = this.#future.pop()
    if (!after) return
    this.#past.push(this.state.strokes)
    this.#show(after)
  }

  #change(strokes: readonly Stroke[]): void {
    this.#past.push(this.state.strokes)
    this.#future = []
    this.#show(strokes)
  }

  #show(strokes: readonly Stroke[]): void {
    this.emit({ strokes, canUndo: this.#past.length > 0, canRedo: this.#future.length > 0 })
  }
}

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

/** Draws a stroke from one of its points on. The eraser takes away what lies there. */
export function drawStroke(context: Context, { isEraser, width, points }: Stroke, from = 0): void {
  const scale = context.canvas.width
  const [first, ...others] = points.slice(from)
  if (!first) return
  context.globalCompositeOperation = isEraser ? 'destination-out' : 'source-over'
  context.strokeStyle = '#ffffff'
  context.lineWidth = width * scale
  context.lineCap = 'round'
  context.lineJoin = 'round'
  context.beginPath()
  context.moveTo(first.x * scale, first.y * scale)
  // A mere touch leaves a dot.
  for (const { x, y } of others.length > 0 ? others : [first]) context.lineTo(x * scale, y * scale)
  context.stroke()
}

/** White where something was painted, black elsewhere. */
export async function maskPicture(
  strokes: readonly Stroke[],
  { width, height }: { readonly width: number; readonly height: number },
): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(Math.round(width), Math.round(height))
  const context = canvas.getContext('2d')
  if (!context) throw new Error('This browser cannot draw pictures.')
  for (const stroke of strokes) drawStroke(context, stroke)
  context.globalCompositeOperation = 'destination-over'
  context.fillStyle = '#000000'
  context.fillRect(0, 0, canvas.width, canvas.height)
  const picture = await canvas.convertToBlob({ type: 'image/png' })
  return new Uint8Array(await picture.arrayBuffer())
}
