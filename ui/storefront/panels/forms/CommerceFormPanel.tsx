import '../panels.css'
import { type ReactNode, useId, useRef } from 'react'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Head } from '../../../shell/kit/figures/Head'
import { useListKeys } from '../../../shell/kit/lists/use-list-keys'
import { Notice } from '../../../shell/kit/notices/Notice'
import { RecordContext } from '../../../shell/kit/record/record'
import type { CommerceForm } from './use-commerce-form'

/** An area with a form of its own. Its corner saves it; a field that misses something is pointed out before. */
export function CommerceFormPanel({
  form,
  above,
  title,
  below,
  saveLabel,
  children,
  after,
}: {
  form: CommerceForm
  above: string
  title: string
  below: string
  saveLabel: string
  children: ReactNode
  /** What belongs into the same area and is saved by itself. */
  after?: ReactNode
}) {
  const id = useId()
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })
  return (
    <>
      <form
        id={id}
        className="work store-panel"
        onSubmit={event => {
          event.preventDefault()
          if (!form.saving) form.save()
        }}
      >
        <Head level={1} above={above} title={title} below={below} />
        <Notice type="error">{form.alert}</Notice>
        {form.isRead && <RecordContext value={form.fields}>{children}</RecordContext>}
        {after}
      </form>
      <footer>
        <p className="two">
          <b>{form.edited ? 'Alterações por salvar' : 'Nada por salvar'}</b>
          <small className="quiet">Esta área é salva à parte e vale na loja assim que for salva.</small>
        </p>
        <NextStep
          ref={corner}
          type="submit"
          form={id}
          shortcut="Ctrl+Enter"
          busy={form.saving && 'Salvando…'}
          disabled={!form.isRead}
        >
          {saveLabel}
        </NextStep>
      </footer>
    </>
  )
}
