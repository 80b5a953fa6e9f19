import '../panels.css'
import { type ReactNode, useId, useRef } from 'react'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { leadToNextField } from '../../../shell/kit/fields/next-field'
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
  also = [],
}: {
  form: CommerceForm
  above: string
  title: string
  below: string
  saveLabel: string
  children: ReactNode
  /** What belongs into the same area. */
  after?: ReactNode
  /** Its forms. The corner saves those that were edited, too. */
  also?: readonly CommerceForm[]
}) {
  const id = useId()
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })
  const edited = [form, ...also].filter(one => one.edited)
  const saving = [form, ...also].some(one => one.saving)
  return (
    <>
      <form
        id={id}
        className="work store-panel"
        // What is saved is sold at once: a zone that has no fee yet would be free.
        onKeyDown={leadToNextField}
        onSubmit={event => {
          event.preventDefault()
          if (!saving) for (const one of edited.length ? edited : [form]) one.save()
        }}
      >
        <Head level={1} above={above} title={title} below={below} />
        <Notice type="error">{form.alert}</Notice>
        {form.isRead && <RecordContext value={form.fields}>{children}</RecordContext>}
        {after}
      </form>
      <footer>
        <p className="two">
          <b>{edited.length ? 'Alterações por salvar' : 'Nada por salvar'}</b>
          <small className="quiet">Esta área é salva à parte e vale na loja assim que for salva.</small>
        </p>
        <NextStep
          ref={corner}
          type="submit"
          form={id}
          shortcut="Ctrl+Enter"
          busy={saving && 'Salvando…'}
          disabled={!form.isRead && !edited.length}
        >
          {edited.some(one => one !== form) ? 'Salvar alterações' : saveLabel}
        </NextStep>
      </footer>
    </>
  )
}
