import type { ReactNode } from 'react'
import { isSet, numberOf } from '../../../../common/fields'
import { toCents } from '../../../../common/money'
import { MoneyField, SwitchField } from '../../../shell/kit/record/fields'
import { useRecord } from '../../../shell/kit/record/record'

/** Blanks alone are nothing. */
export const filled = { required: true, pattern: '.*\\S.*' } as const

/** An amount that the cloud keeps in cents. */
export function CentsField({ name, label }: { name: string; label: string }) {
  const { record } = useRecord()
  return (
    <MoneyField
      name={name}
      label={label}
      value={numberOf(record[name]) / 100}
      changes={(_, reais) => ({ [name]: toCents(reais) })}
    />
  )
}

/** Yes or no, where the cloud wants true and false. */
export function FlagField({ name, title, text }: { name: string; title: string; text?: ReactNode }) {
  const { record, edit } = useRecord()
  return (
    <SwitchField name={name} title={title} text={text} on={isSet(record[name])} onValue={on => edit({ [name]: on })} />
  )
}
