import type { ReactNode } from 'react'
import { Field } from '../../shell/kit/fields/Field'
import { SupplierPicker, type SupplierPickerProps } from './SupplierPicker'

export type SupplierFieldProps = SupplierPickerProps & {
  hint?: ReactNode
  /** Over the width of two fields. */
  full?: boolean
}

/** The supplier in a form, with its label and one line of help. */
export function SupplierField({ hint, full, ...picker }: SupplierFieldProps) {
  return (
    <Field label={picker.label ?? 'Fornecedor'} hint={hint} full={full}>
      <SupplierPicker {...picker} />
    </Field>
  )
}
