/*
 * Renders a small component to static markup, so that the hook's answer can be read back as JSON.
 * Effects do not run in such a render, so clearing on another sight plays no part here.
 */
import { createElement, useState } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { useSelection } from './use-selection'

/** Somebody ticks 1 and 2. */
function Closings({ pending }: { pending: readonly number[] }) {
  const [ticked, setTicked] = useState(false)
  const { selected, allSelected, select } = useSelection('', pending)
  // Setting state while rendering makes React render again; the flag keeps it to once.
  if (!ticked) {
    setTicked(true)
    select([1, 2], true)
  }
  return JSON.stringify([[...selected], allSelected])
}

test.each([
  [[1, 2, 3], [1, 2], false],
  [[1, 2], [1, 2], true],
  // 1 was reviewed by itself: reviewing the chosen ones must not review it again.
  [[2, 3], [2], false],
  [[], [], false],
])('of the pending closings %j, %j stay chosen', (pending, chosen, all) => {
  expect(JSON.parse(renderToStaticMarkup(createElement(Closings, { pending })))).toEqual([chosen, all])
})
