/** Widths of the bars and spaces of each symbol, in modules; the last one is the stop. */
const symbols = `212222 222122 222221 121223 121322 131222 122213 122312 132212 221213
  221312 231212 112232 122132 122231 113222 123122 123221 223211 221132
  221231 213212 223112 312131 311222 321122 321221 312212 322112 322211
  212123 212321 232121 111323 131123 131321 112313 132113 132311 211313
  231113 231311 112133 112331 132131 113123 113321 133121 313121 211331
  231131 213113 213311 213131 311123 311321 331121 312113 312311 332111
  314111 221411 431111 111224 111422 121124 121421 141122 141221 112214
  112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141
  214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
  114131 311141 411131 211412 211214 211232 2331112`.split(/\s+/)

const startC = 105
const stop = 106
const quietZone = 10
const height = 54

/** An even count of digits as Code 128, two to a symbol: the narrowest bars that a till's scanner reads. */
export function code128Svg(digits: string, label: string): string {
  const pairs = digits.match(/\d{2}/g)!.map(Number)
  const check = pairs.reduce((sum, pair, at) => sum + pair * (at + 1), startC) % 103
  let x = quietZone
  let bars = ''
  for (const symbol of [startC, ...pairs, check, stop])
    for (const [at, width] of [...symbols[symbol]!].map(Number).entries()) {
      if (at % 2 === 0) bars += `<rect x="${x}" width="${width}" height="${height}"/>`
      x += width
    }
  const whole = x + quietZone
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${whole} ${height}" width="${2 * whole}" height="${2 * height}"`,
    ` style="max-width: 100%; height: auto" shape-rendering="crispEdges" role="img" aria-label="${label}">`,
    `<rect width="${whole}" height="${height}" fill="#fff"/>${bars}</svg>`,
  ].join('')
}
