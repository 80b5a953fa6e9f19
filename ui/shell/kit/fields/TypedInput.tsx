import type { ComponentProps, ReactNode } from 'react'
import { type Typing, useTypedText } from './use-typed-text'

type TypedInputProps<Value> = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> & {
  typing: Omit<Typing<Value>, 'readOnly' | 'handlers'>
  /** The value as the program writes it while nobody types. */
  written: string
  frame: string
  before?: ReactNode
  after?: ReactNode
}

/** The frame of a figure's field. A form that gives it a name is sent the bare value. */
export function TypedInput<Value>({
  typing,
  written,
  frame,
  before,
  after,
  name,
  readOnly = false,
  ...field
}: TypedInputProps<Value>) {
  const { text, held, typed } = useTypedText({ ...typing, readOnly, handlers: field })
  return (
    <span className={frame}>
      {name && <input type="hidden" name={name} value={String(held ?? '')} />}
      {before}
      <input
        autoComplete="off"
        spellCheck={false}
        {...field}
        {...typed}
        type="text"
        inputMode="decimal"
        readOnly={readOnly}
        value={text ?? written}
      />
      {after}
    </span>
  )
}
