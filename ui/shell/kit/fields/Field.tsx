import { cloneElement, createContext, isValidElement, type ReactElement, type ReactNode } from 'react'

/** Whether a label names the control, which then needs no name of its own. */
export const IsLabelled = createContext(false)

export type FieldProps = {
  label: ReactNode
  /** The control. */
  children: ReactNode
  hint?: ReactNode
  /** What is wrong with the value: takes the place of the hint and marks the control. */
  error?: ReactNode
  /** Over the width of two fields. */
  full?: boolean
  /** Not saved yet: marked in the margin. */
  changed?: boolean
  hidden?: boolean
}

/** Label, control and one line of help. */
export function Field({ label, children, hint, error, full, changed, hidden }: FieldProps) {
  const control =
    error && isValidElement(children)
      ? cloneElement(children as ReactElement<{ 'aria-invalid'?: boolean }>, { 'aria-invalid': true })
      : children
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children.
    <label className={full ? 'field wide' : 'field'} data-changed={changed || undefined} hidden={hidden}>
      {label}
      <IsLabelled value>{control}</IsLabelled>
      {(error || hint) && <small role={error ? 'alert' : undefined}>{error || hint}</small>}
    </label>
  )
}
