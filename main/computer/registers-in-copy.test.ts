/*
 * Checks how an owner's answer about a restored copy decides which registers this one replaces.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import { noteRegisterInCopy, replacedRegisterQuestion, replacedRegisters } from './registers-in-copy'

let shop: Shop
afterEach(() => shop.close())

test.each([
  [true, ['first', 'second']],
  [false, []],
])('a copy of a till that had replaced another one: with the answer %j this one replaces %j', async (yes, replaced) => {
  const before = [{ fingerprint: 'first', code: 'CX-1', isReplaced: true }]
  shop = await openShop({ login: ritaPin, settings: { registers_in_copy: JSON.stringify(before) } })
  noteRegisterInCopy('second', false)
  // While "second" is undecided it counts as alive and cuts off "first" before it. Yes frees both;
  // no leaves it as the cut.
  expect(replacedRegisters()).toEqual([])
  replacedRegisterQuestion.answer(yes)
  expect(replacedRegisters()).toEqual(replaced)
})
