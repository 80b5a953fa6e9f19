/*
 * Renders the review entry to static markup, so the whole path from the amount and note props to
 * the visible text is checked without a browser.
 */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { ReviewEntry } from './ReviewEntry'

/**
 * Reported and expected are equal, so the employee's own line shows no shortage and any found
 * below comes from the counted amount.
 */
const cash = { informed: 10, expected: 10, onReal() {}, label: 'Valor', ariaLabel: 'Valor' }
const words = { methodDivergence: false, noteLabel: 'Observação', notePlaceholder: '', of: { error: '' } }

test('an emptied amount is asked for: it reports no shortage of the whole drawer', () => {
  const shown = (real: number | null) => renderToStaticMarkup(createElement(ReviewEntry, { ...cash, ...words, real }))
  expect(shown(0)).toContain('FALTA R$')
  expect(shown(null)).not.toContain('FALTA R$')
  expect(shown(null)).toContain('Falta o valor conferido')
})

// The textarea is filled through its default value, which static markup writes as its content.
test('whoever adjusts a review finds its note, which would else be wiped', () => {
  const form = createElement(ReviewEntry, { ...cash, ...words, real: 10, note: 'Faltou troco' })
  expect(renderToStaticMarkup(form)).toContain('>Faltou troco</textarea>')
})
