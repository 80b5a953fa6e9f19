import { expect, test } from 'vitest'
import { codeDigits, emptyDraft, requestOf, withProduct } from './draft'

test('a price is sent with the fiscal codes that were changed, and no others', () => {
  const juice = { id: 7, name: 'Suco', ncm: '20098990', cfop: '5102', origin: '', tax_rate: 7 }
  const draft = withProduct({ ...emptyDraft, unitCost: 3.5 }, juice)
  const plain = { supplierId: 1, productId: 7, supplierCode: '', unitCost: 3.5, minOrderQuantity: 1, note: '' }
  expect(requestOf(draft, 1)).toEqual({ ...plain, updateFiscalData: true })
  const fiscal = { ...draft.fiscal, ncm: codeDigits('ncm', '2202.10.00-99'), cfop: '' }
  expect(requestOf({ ...draft, fiscal }, 1)).toEqual({ ...plain, updateFiscalData: true, ncm: '22021000', cfop: '' })
})
