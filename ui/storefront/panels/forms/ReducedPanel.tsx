/*
 * Stands in for a form whose record hasn't come: it shows the form's error, or the waiting text
 * while there is none, and a button that reads again and is busy during that read.
 */
import type { ReactNode } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'
import { Head } from '../../../shell/kit/figures/Head'
import type { CommerceForm } from './use-commerce-form'

/** What stands there until the record has come. */
export const ReducedPanel = ({
  form,
  title,
  waiting,
  children,
}: {
  form: CommerceForm
  title: string
  waiting: string
  /** What asks once more. */
  children: ReactNode
}) => (
  <div className="work store-panel">
    <Head level={1} title={title} />
    <p role={form.alert ? 'alert' : 'status'}>{form.alert || waiting}</p>
    <Button busy={form.reading} onClick={form.reload}>
      {children}
    </Button>
  </div>
)
