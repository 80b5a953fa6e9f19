/*
 * Checks that role names and permission lists give the same answers wherever the rights functions
 * should agree, and different ones where they part on purpose. Role spellings come first, then the
 * need for an id, then the finance rights that a bare "finance" implies until a list is scoped.
 */
import { expect, test } from 'vitest'
import {
  canAdministerEmployees,
  canViewManagementFinancials,
  effectivePermissions,
  expandFinancePermissions,
  financeRight,
  hasPermission,
  isExactOwnerAdminRole,
  isOwnerAdminRole,
  operatorCan,
  operatorHasPermission,
  scopeFinancePermissions,
} from './roles'

test.each([
  ['owner', true, true],
  [' Administrador ', true, false],
  ['PROPRIETÁRIO', true, false],
  ['manager', false, false],
  [undefined, false, false],
])('the role %j opens doors: %s, answers for the company: %s', (role, byAnyName, exactly) => {
  expect(isOwnerAdminRole(role)).toBe(byAnyName)
  expect(isExactOwnerAdminRole(role)).toBe(exactly)
  // With an empty list only the exact codes count, so the manager passes while "PROPRIETÁRIO" does
  // not.
  expect(canAdministerEmployees({ id: 1, role, permissions: [] })).toBe(exactly || role === 'manager')
})

test('nobody logged in has no right, an owner has every one', () => {
  expect(hasPermission(null, 'sell')).toBe(false)
  // Without an id even "*" grants nothing.
  expect(hasPermission({ role: 'owner', permissions: ['*'] }, 'sell')).toBe(false)
  expect(canViewManagementFinancials({ role: 'owner' })).toBe(false)
  expect(hasPermission({ id: 1, role: 'owner', permissions: [] }, 'settings')).toBe(true)
  expect(operatorHasPermission({ role: 'kitchen', permissions: [] }, 'public')).toBe(true)
  expect(operatorHasPermission({ role: 'kitchen', permissions: [] }, 'sell')).toBe(false)
  expect(effectivePermissions('Administrador', ['sell'])).toEqual(['*', 'sell'])
})

test('finance alone includes its parts until the list is stored again', () => {
  const before = { id: 1, role: 'finance', permissions: ['finance'] }
  const stored = { ...before, permissions: scopeFinancePermissions(before.permissions) }
  const fromTheForm = { ...before, permissions: expandFinancePermissions(before.permissions) }
  for (const can of [financeRight, operatorCan]) {
    // The scoped list loses the implied right, while the expanded one names it outright.
    expect([before, stored, fromTheForm].map(operator => can(operator, 'finance_settle'))).toEqual([true, false, true])
  }
  // This check reads only the list, so an implied finance right stays hidden from it.
  expect(operatorHasPermission(before, 'finance_settle')).toBe(false)
  expect(expandFinancePermissions(fromTheForm.permissions)).toEqual(fromTheForm.permissions)
  // "*" already covers everything, so no scope marker is added.
  expect(scopeFinancePermissions(['*', 'finance'])).toEqual(['*', 'finance'])
})
