/*
 * Lets the user type or correct the text of the page in view, below the buttons that turn to its
 * neighbours. The textarea keeps no text of its own: a change goes to the reader's type under the
 * page's id and comes back as page.text.
 */
import { useEffect, useRef } from 'react'
import type { InvoicePhotoPage } from '../../../common/purchasing/form'
import { Field } from '../../shell/kit/fields/Field'
import { PageState } from './PageState'
import { PageTurner } from './PageTurner'
import type { PhotoReader } from './use-photo-reader'

/** What stands on a page: recognised, corrected or typed. */
export function PageText({ page, reader }: { page: InvoicePhotoPage; reader: PhotoReader }) {
  const { pages, at, turnTo, busy, type } = reader
  const text = useRef<HTMLTextAreaElement>(null)
  // Whoever turns to a page looks at it to type.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page is another one to type.
  useEffect(() => {
    // A disabled textarea cannot take the focus, so this waits for busy to end and runs again
    // then. preventScroll keeps the view from jumping to the field.
    if (!busy) text.current?.focus({ preventScroll: true })
  }, [page.id, busy])
  return (
    <>
      <PageTurner at={at} count={pages.length} name={page.name} disabled={!!busy} onTurn={turnTo} />
      <PageState page={page} />
      <Field
        label="Texto desta página"
        hint="Um produto por linha: código, nome, unidade, quantidade, custo e total. Ou deixe em branco e digite os itens na próxima tela."
      >
        <textarea
          ref={text}
          className="input"
          aria-label={`Texto da página ${at + 1}`}
          rows={7}
          spellCheck={false}
          disabled={!!busy}
          placeholder="O texto reconhecido aparecerá aqui. Você também pode colar ou corrigir o conteúdo desta página."
          value={page.text}
          onChange={event => type(page.id, event.target.value)}
        />
      </Field>
    </>
  )
}
