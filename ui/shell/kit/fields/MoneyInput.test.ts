import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { MoneyInput } from './MoneyInput'

test.each([
  [null, '', ''],
  [0, '0', '0,00'],
  [1250.5, '1250.5', '1.250,50'],
])('%j is sent as "%s" and reads "%s": nothing typed is not zero', (value, sent, shown) => {
  const field = renderToStaticMarkup(createElement(MoneyInput, { name: 'amount', value, onValueChange() {} }))
  expect(field).toContain(`name="amount" value="${sent}"`)
  expect(field).toContain(` value="${shown}"/></span>`)
})
