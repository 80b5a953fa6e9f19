import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { Field, type FieldProps } from './Field'
import { MoneyInput } from './MoneyInput'
import { NumberInput } from './NumberInput'

test.each([
  ['Valor em dinheiro', MoneyInput],
  ['Valor numérico', NumberInput],
])('a field called "%s" where nobody names it is called what its label says', (usual, Input) => {
  const input = createElement(Input as typeof MoneyInput, { value: 1, onValueChange() {} })
  expect(renderToStaticMarkup(input)).toContain(`aria-label="${usual}"`)
  const field = createElement(Field, { label: 'Fundo de troco' } as FieldProps, input)
  expect(renderToStaticMarkup(field)).not.toContain('aria-label')
})

test.each([
  [null, '', ''],
  [0, '0', '0,00'],
  [1250.5, '1250.5', '1.250,50'],
])('%j is sent as "%s" and reads "%s": nothing typed is not zero', (value, sent, shown) => {
  const field = renderToStaticMarkup(createElement(MoneyInput, { name: 'amount', value, onValueChange() {} }))
  expect(field).toContain(`name="amount" value="${sent}"`)
  expect(field).toContain(` value="${shown}"/></span>`)
})
