import { MoneyInput, type MoneyInputProps } from './MoneyInput'

/** An amount while it is typed: figures and at most two decimals, or "1.250,75" with its dots. */
const amountText = /^(?:\d*(?:[.,]\d{0,2})?|\d{1,3}(?:\.\d{3})*(?:\.\d{0,3}|,\d{0,2}))$/

/** A money field of the payment: a letter, a minus sign or a third decimal never gets in. */
export function AmountInput({
  onValueChange,
  ...field
}: Omit<MoneyInputProps, 'onBeforeInput' | 'onValueChange'> & { onValueChange(value: number): void }) {
  return (
    <MoneyInput
      {...field}
      onValueChange={amount => onValueChange(amount ?? 0)}
      onBeforeInput={event => {
        const { data } = event.nativeEvent as InputEvent
        const { value, selectionStart, selectionEnd } = event.currentTarget
        // What is pasted may be written in any way; the field reads it.
        if (data?.length !== 1) return
        const next = value.slice(0, selectionStart ?? 0) + data + value.slice(selectionEnd ?? 0)
        if (!amountText.test(next)) event.preventDefault()
      }}
    />
  )
}
