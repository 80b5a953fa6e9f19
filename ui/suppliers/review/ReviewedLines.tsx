import { useLayoutEffect, useRef, useState } from 'react'
import { Decision } from './lines/Decision'
import type { LineTools } from './lines/LineDetails'
import { LineTable } from './lines/LineTable'
import type { InvoiceReviewItem } from './model/line'
import type { Section } from './sections'
import type { Reviewing } from './use-review'

/** All lines of the invoice: those that somebody is asked about first, then what is new, then what is sure. */
export function ReviewedLines({
  lines,
  start,
  next,
  tools,
}: {
  lines: readonly InvoiceReviewItem[]
  start: NonNullable<Reviewing['start']>
  /** The line with the next question. */
  next: number | undefined
  tools: LineTools
}) {
  const [open, setOpen] = useState<number>()
  // A choice goes away with the question that it answers: the next key belongs to the next one.
  const list = useRef<HTMLOListElement>(null)
  useLayoutEffect(() => {
    if (document.activeElement !== document.body) return
    const choice = list.current?.querySelector<HTMLElement>('[aria-current] > .choices > button')
    const place = choice ?? list.current?.closest<HTMLElement>('.work')
    place?.focus({ preventScroll: !choice })
  })
  const inSection = (section: Section) => lines.filter((_, at) => start.sections[at] === section)
  const [unknown, known] = [inSection('unknown'), inSection('known')]
  return (
    <>
      <ol ref={list} className="decisions">
        {inSection('asked').map(line => {
          const { sourceIndex: at, suggestedProductId: id, suggestedProductName: name } = line.item
          return (
            <Decision
              key={at}
              line={line}
              similar={start.products.get(id ?? 0) ?? { id, name }}
              isCurrent={at === next}
              isOpen={at === open}
              onOpen={setOpen}
              tools={tools}
            />
          )
        })}
      </ol>
      <div className="sections">
        {unknown.length > 0 && (
          <LineTable
            title={`${unknown.length} sem cadastro`}
            hint="Serão criados automaticamente"
            lines={unknown}
            open={open}
            onOpen={setOpen}
            tools={tools}
          />
        )}
        {known.length > 0 && (
          <LineTable
            title={`${known.length} itens reconhecidos`}
            hint="O estoque existente será somado"
            lines={known}
            open={open}
            onOpen={setOpen}
            tools={tools}
          />
        )}
      </div>
    </>
  )
}
