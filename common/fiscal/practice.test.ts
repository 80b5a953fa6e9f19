/*
 * Checks the prerequisites by their position in the list, so reordering them breaks the
 * destructuring here.
 */
import { expect, test } from 'vitest'
import { fiscalHomologationPrerequisites } from './practice'

test('a certificate that was not looked at yet is there, but not ready', () => {
  const [code, id, certificate] = fiscalHomologationPrerequisites({
    prerequisites: { cscConfigured: true, certificateConfigured: true },
  })
  expect([code!.ready, id!.ready]).toEqual([true, false])
  expect(certificate).toMatchObject({ ready: false, configured: true, validationPending: true })
  // An empty device record still lists all three, none of them ready.
  expect(fiscalHomologationPrerequisites({}).map(({ ready }) => ready)).toEqual([false, false, false])
})
