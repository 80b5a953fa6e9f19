import type { CSSProperties } from 'react'
import type { LabelLayout, LabelPreview } from '../../common/printing/labels'

const mm = (length: number) => `${length}mm`
const styleOf = (names: Record<`--${string}`, string>) => names as CSSProperties

/** The printed document itself, made to fit; of a sheet that is partly used up, a press says where it is still free. */
export function Sheet({
  preview,
  startPosition,
  waits,
  onStart,
}: {
  preview: LabelPreview
  startPosition: number
  /** It is not yet what was chosen last. */
  waits: boolean
  onStart(position: number): void
}) {
  const { html, layout } = preview
  const { paperWidth, paperHeight } = layout
  return (
    <div
      className="sheet"
      aria-busy={waits || undefined}
      style={styleOf({ '--w': mm(paperWidth), '--h': mm(paperHeight), '--all': mm(paperHeight * pagesIn(preview)) })}
    >
      <div>
        <iframe title="Prévia das etiquetas" sandbox="" tabIndex={-1} srcDoc={html} />
        {layout.mode === 'sheet' && <Places layout={layout} startPosition={startPosition} onStart={onStart} />}
      </div>
    </div>
  )
}

/** The document holds the first pages alone. */
const pagesIn = ({ previewCount, layout: { startPosition, columns, rows } }: LabelPreview) =>
  Math.ceil((previewCount + startPosition - 1) / (columns * rows))

function Places({
  layout: { columns, rows, widthMm, heightMm, gapX, gapY, marginLeft, marginTop, offsetX, offsetY },
  startPosition,
  onStart,
}: {
  layout: LabelLayout
  startPosition: number
  onStart(position: number): void
}) {
  const places = Array.from({ length: columns * rows }, (_, at) => at + 1)
  return (
    <fieldset
      className="places"
      aria-label="Primeira etiqueta livre"
      style={{
        grid: `repeat(${rows}, ${mm(heightMm)}) / repeat(${columns}, ${mm(widthMm)})`,
        gap: `${mm(gapY)} ${mm(gapX)}`,
        padding: `${mm(marginTop + offsetY)} 0 0 ${mm(marginLeft + offsetX)}`,
      }}
    >
      {places.map(place => (
        <button
          key={place}
          type="button"
          aria-label={`Começar na etiqueta ${place}`}
          aria-pressed={place === startPosition}
          // One stop for the key that leads on, not sixty: the position can be typed, too.
          tabIndex={place === startPosition ? 0 : -1}
          onClick={() => onStart(place)}
        />
      ))}
    </fieldset>
  )
}

/** What still has room beside the settings, in millimetres. */
const most = { width: 66, height: 40 }

/** The first label as large as it will be. */
export function OneLabel({ preview }: { preview: LabelPreview }) {
  const { html, layout } = preview
  const { widthMm, heightMm, columns, gapX, gapY, startPosition, paperWidth, paperHeight } = layout
  if (widthMm > most.width || heightMm > most.height) return null
  const column = (startPosition - 1) % columns
  const row = Math.floor((startPosition - 1) / columns)
  const left = layout.marginLeft + layout.offsetX + column * (widthMm + gapX)
  const top = layout.marginTop + layout.offsetY + row * (heightMm + gapY)
  return (
    <div className="one-label" data-extra style={{ width: mm(widthMm), height: mm(heightMm) }}>
      <iframe
        title="Uma etiqueta em tamanho real"
        sandbox=""
        tabIndex={-1}
        srcDoc={html}
        style={{
          width: mm(paperWidth),
          height: mm(paperHeight * pagesIn(preview)),
          margin: `${mm(-top)} 0 0 ${mm(-left)}`,
        }}
      />
    </div>
  )
}
