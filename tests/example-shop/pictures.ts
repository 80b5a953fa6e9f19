/*
 * Draws product pictures as SVG and turns them into bitmaps through a hidden browser window. A
 * `Drawing` names one of the `shapes`, whose function returns markup for a square of 240;
 * `drawPictures` lays these squares out on one sheet, loads it as a data address, captures it once
 * and cuts the capture up again. Placing and cutting use the same arithmetic, so picture and
 * drawing share their index.
 */
import type { Desktop, Picture } from '../../desktop/types'

/** How a product is drawn: what it comes in, its colours and what stands on it. */
export type Drawing = [shape: keyof typeof shapes, color: string, label?: string, second?: string]

/** Long words are set smaller. */
const text = (words: string, y: number, size: number, color = '#fff') =>
  words &&
  `<text x="120" y="${y}" font-size="${size * Math.min(1, 6 / words.length)}" font-weight="700" text-anchor="middle" fill="${color}"
     font-family="Inter, Arial, sans-serif">${words}</text>`

/**
 * `more` goes into the tag as it stands, for attributes such as a stroke.
 */
const rect = (x: number, y: number, width: number, height: number, round: number, fill: string, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${fill}" ${more}/>`

const circle = (x: number, y: number, radius: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`

const path = (d: string, fill: string) => `<path d="${d}" fill="${fill}"/>`

/**
 * Both are translucent, so one shade and one gleam suit whatever colour lies beneath.
 */
const shade = 'rgb(0 0 0 / .14)'
const light = 'rgb(255 255 255 / .35)'

type Draw = (color: string, label: string, second: string) => string

/** Each in a square of 240, standing on the same ground. */
const shapes = {
  // Here as in the other shapes the order of the parts matters: what comes later is painted over
  // what came before, so the label goes last.
  bottle: (color, label, second) =>
    rect(104, 18, 32, 24, 5, second) +
    path('M106 40h28v26c0 14 24 22 24 48v92c0 10-6 16-16 16H98c-10 0-16-6-16-16v-92c0-26 24-34 24-48z', color) +
    rect(82, 128, 76, 54, 0, second) +
    rect(92, 118, 8, 96, 4, light) +
    text(label, 161, 17),
  can: (color, label, second) =>
    rect(78, 40, 84, 182, 16, '#cfd6dc') +
    rect(74, 54, 92, 154, 8, color) +
    path('M74 150l92-44v44l-92 44z', second) +
    rect(86, 60, 9, 142, 4, light) +
    text(label, 100, 19),
  // The front runs from 62 to 158, so its middle is 110. `text` centres on 120, hence the shift by
  // 10 to the left.
  box: (color, label, second) =>
    path('M62 48l96-14 20 18v160l-20 12-96-8z', color) +
    path('M158 34l20 18v160l-20 12z', shade) +
    rect(62, 150, 96, 34, 0, second) +
    `<g transform="translate(-10 0)">${text(label, 108, 21)}</g>`,
  carton: (color, label, second) =>
    path('M78 70l14-34h62l14 34z', second) +
    rect(88, 22, 68, 18, 3, second) +
    rect(78, 70, 90, 152, 3, '#fff', `stroke="${color}" stroke-width="2"`) +
    rect(78, 150, 90, 72, 3, color) +
    text(label, 118, 21, color),
  bag: (color, label, second) =>
    path('M64 30h112l-6 14c6 50 6 108 0 164l6 14H64l6-14c-6-56-6-114 0-164z', color) +
    `<ellipse cx="120" cy="118" rx="46" ry="34" fill="${second}"/>` +
    rect(66, 30, 108, 8, 0, shade) +
    rect(66, 214, 108, 8, 0, shade) +
    text(label, 125, 19),
  jar: (color, label, second) =>
    rect(76, 52, 88, 26, 6, second) +
    rect(68, 76, 104, 146, 20, color) +
    rect(68, 118, 104, 60, 0, '#fff') +
    text(label, 155, 19, '#333'),
  tub: (color, label, second) =>
    rect(52, 96, 136, 22, 8, second) +
    path('M60 118h120l-14 92c-1 8-6 12-14 12H88c-8 0-13-4-14-12z', color) +
    text(label, 172, 22),
  // The packet is painted after the rolls and hides them from 100 downwards, so they seem to stand
  // in it.
  rolls: (color, label, second) =>
    [74, 124].map(x => rect(x - 22, 62, 44, 72, 10, '#fff', 'stroke="#d5dbe1" stroke-width="2"')).join('') +
    rect(152, 62, 40, 72, 10, '#fff', 'stroke="#d5dbe1" stroke-width="2"') +
    rect(44, 100, 156, 122, 14, color) +
    rect(44, 176, 156, 18, 0, second) +
    text(label, 152, 24),
  loaf: (color, _label, second) =>
    `<ellipse cx="120" cy="150" rx="96" ry="58" fill="${color}"/>` +
    [78, 120, 162].map(x => path(`M${x - 16} 122q22-8 30 30q-20 6-30-30z`, second)).join(''),
  // The upper fruit comes last and overlaps the two below it. Each leaf starts 44 above its
  // fruit's centre, just inside the radius of 46.
  fruit: (color, _label, second) =>
    [
      [78, 164],
      [162, 164],
      [120, 112],
    ]
      .map(
        ([x, y]) =>
          circle(x!, y!, 46, color) +
          circle(x! - 16, y! - 16, 10, light) +
          path(`M${x} ${y! - 44}q14-22 30-14q-8 18-30 14z`, second),
      )
      .join(''),
  // The same arc is turned by 0, 18 and 36 degrees about its upper end at 62, 44. The cap is
  // painted last and covers the point where the three meet.
  bunch: (color, _label, second) =>
    [0, 18, 36]
      .map(
        turn =>
          `<path d="M62 44q-20 130 106 150" fill="none" stroke="${color}" stroke-width="27" stroke-linecap="round"
             transform="rotate(${-turn} 62 44)"/><path d="M62 44q-20 130 106 150" fill="none" stroke="${shade}"
             stroke-width="2" transform="translate(9 -9) rotate(${-turn} 62 44)"/>`,
      )
      .join('') + rect(46, 26, 30, 32, 8, second),
  // The remainder by 50 is zero for -50, 0 and 50, which take `color`; -25 and 25 take `second`.
  // Scaled by 0.8, the leaves fan out from -40 to 40 degrees about a point near their foot.
  leaves: (color, _label, second) =>
    [-50, -25, 0, 25, 50]
      .map(
        turn =>
          `<ellipse cx="120" cy="104" rx="30" ry="74" fill="${turn % 50 ? second : color}" transform="rotate(${turn * 0.8} 120 206)"/>`,
      )
      .join(''),
  // The tray begins at 130 and is painted over the eggs, which reach down to 150.
  eggs: (color, _label, second) =>
    [64, 101, 138, 175].map(x => `<ellipse cx="${x}" cy="122" rx="21" ry="28" fill="${color}"/>`).join('') +
    path('M34 130h172l-14 66H48z', second),
  // Each slice lies 8 further right and 18 higher than the one before and partly covers it, in
  // alternating colours.
  slices: (color, _label, second) =>
    [0, 1, 2, 3].map(n => path(`M${46 + n * 8} ${164 - n * 18}l80-58 72 34-80 58z`, n % 2 ? second : color)).join(''),
  shirt: (color, label, second) =>
    path('M84 42l-52 30 20 44 22-10v112h92V106l22 10 20-44-52-30c-8 18-64 18-72 0z', color) +
    path('M84 42c8 18 64 18 72 0l-10-5c-8 12-44 12-52 0z', second) +
    text(label, 140, 20),
  // Discs of shrinking radius leave rings of 18 in turn, and the white one in the middle makes the
  // hole. Largest first, or the smaller ones would vanish.
  coil: (color, _label, second) =>
    [84, 66, 48].map((radius, n) => circle(120, 130, radius, n % 2 ? second : color)).join('') +
    circle(120, 130, 28, '#fff'),
  dog: (color, _label, second) =>
    rect(0, 0, 240, 240, 0, '#dfe9e2') +
    circle(120, 116, 66, color) +
    [-1, 1].map(side => `<ellipse cx="${120 + side * 64}" cy="112" rx="24" ry="54" fill="${second}"/>`).join('') +
    `<ellipse cx="120" cy="150" rx="40" ry="32" fill="${light}"/>` +
    circle(96, 106, 8, '#2a2320') +
    circle(144, 106, 8, '#2a2320') +
    `<ellipse cx="120" cy="136" rx="14" ry="10" fill="#2a2320"/>`,
  cat: (color, _label, second) =>
    rect(0, 0, 240, 240, 0, '#e9e4da') +
    path('M58 104l4-70 52 34zM182 104l-4-70-52 34z', second) +
    `<ellipse cx="120" cy="128" rx="70" ry="60" fill="${color}"/>` +
    circle(94, 118, 9, '#3f6212') +
    circle(146, 118, 9, '#3f6212') +
    path('M110 138h20l-10 12z', '#be6a6a'),
} satisfies Record<string, Draw>

const side = 240
const perRow = 8

/** All pictures from one drawn sheet: a page is opened and photographed only once. */
export async function drawPictures(desktop: Desktop, drawings: readonly Drawing[]): Promise<Picture[]> {
  // A last row that is not full still counts: 19 drawings need 3 rows, a sheet of 1920 by 720.
  const rows = Math.ceil(drawings.length / perRow)
  const sheet = { width: side * perRow, height: side * rows }
  const figures = drawings.map(([shape, color, label = '', second = '#333'], at) => {
    const draw: Draw = shapes[shape]
    // Rows fill from left to right: drawing 10 stands in column 2 of row 1, at x 480 and y 240.
    const place = `x="${(at % perRow) * side}" y="${Math.floor(at / perRow) * side}" width="${side}" height="${side}"`
    return `<svg ${place}>${draw(color, label, second)}</svg>`
  })
  // Without the zero margin the browser would push the sheet inwards and every cut would be off.
  const page = `<body style="margin:0"><svg width="${sheet.width}" height="${sheet.height}">${figures.join('')}</svg>`
  const window = desktop.open({ area: { x: 0, y: 0, ...sheet }, show: false, scripts: false })
  try {
    // The markup must be encoded: a bare # from a colour would end the address and take the rest
    // of the page with it.
    await window.load({ address: `data:text/html;charset=utf-8,${encodeURIComponent(page)}` })
    const drawn = await window.capture()
    return drawings.map((_, at) =>
      drawn.crop({ x: (at % perRow) * side, y: Math.floor(at / perRow) * side, width: side, height: side }),
    )
  } finally {
    // Also reached when loading or capturing fails, so no hidden window stays open.
    window.destroy()
  }
}
