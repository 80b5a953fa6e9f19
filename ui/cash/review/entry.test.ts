import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { ReviewEntry } from './ReviewEntry'

test('whoever adjusts a review finds its note, which would else be wiped', () => {
  const cash = { informed: 10, expected: 10, real: 10, onReal() {}, label: 'Valor', ariaLabel: 'Valor' }
  const words = { noteLabel: 'Observação', notePlaceholder: '' }
  const form = createElement(ReviewEntry, {
    ...cash,
    ...words,
    methodDivergence: false,
    note: 'Faltou troco',
    of: { error: '' },
  })
  expect(renderToStaticMarkup(form)).toContain('>Faltou troco</textarea>')
})
