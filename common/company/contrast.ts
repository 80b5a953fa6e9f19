/* How well a colour is read on another, by the rules for accessible text. Colours are "#rrggbb". */

const channels = (color: string): number[] => [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16))

export const rgbText = (color: string): string => channels(color).join(',')

/** 0 for black, 1 for white, as the eye weighs the channels. */
export function relativeLuminance(color: string): number {
  const [red, green, blue] = channels(color).map(channel => {
    const share = channel / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
}

export function contrastRatio(one: string, other: string): number {
  const [dark, light] = [relativeLuminance(one), relativeLuminance(other)].sort((a, b) => a - b)
  return (light! + 0.05) / (dark! + 0.05)
}

const ink = '#101828'

/** White or ink, whichever is read better; black where ink is not enough. */
export function readableTextColor(background: string): string {
  const color = contrastRatio('#ffffff', background) > contrastRatio(ink, background) ? '#ffffff' : ink
  return contrastRatio(color, background) < 4.5 ? '#000000' : color
}

export function mixColor(from: string, to: string, share: number): string {
  const target = channels(to)
  const mixed = channels(from).map((channel, at) => Math.round(channel * (1 - share) + target[at]! * share))
  return `#${mixed.map(channel => channel.toString(16).padStart(2, '0')).join('')}`
}

/** The colour itself where it can be read; else as little as needed of the text colour is mixed in. */
export function ensureContrast(color: string, background: string, ratio = 4.5): string {
  const text = readableTextColor(background)
  for (let step = 0; step <= 20; step++) {
    const mixed = mixColor(color, text, step / 20)
    if (contrastRatio(mixed, background) >= ratio) return mixed
  }
  return text
}
