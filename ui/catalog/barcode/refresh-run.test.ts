/*
 * Checks how applyInBatches splits, adds up and reports, with a mock in place of the real call.
 */
import { expect, test, vi } from 'vitest'
import { applyInBatches, type RefreshChoice } from './refresh-run'

const chosen: RefreshChoice[] = Array.from({ length: 120 }, (_, at) => ({
  key: `p:${at}`,
  enabled: true,
  title: -1,
  photo: 0,
}))
/**
 * No names are counted, as the choices above all keep their title with -1.
 */
const written = (updated: number, skipped: { key: string; reason: string }[] = []) =>
  ({ updated, updatedPhotos: updated, updatedNames: 0, skipped }) as never

test('a long list goes in batches, and what was left out is told', async () => {
  // Each batch reports one product fewer than it was given: 49 + 49 + 19 makes 117 updated and 3
  // skipped.
  const apply = vi.fn(async (batch: unknown[]) =>
    written(batch.length - 1, [{ key: 'x', reason: 'Sem resultado confirmado.' }]),
  )
  const tell = vi.fn()
  const { notice } = await applyInBatches(chosen, apply, tell)
  expect(apply.mock.calls.map(([batch]) => batch.length)).toEqual([50, 50, 20])
  expect(tell).toHaveBeenLastCalledWith(
    { done: 120, total: 120, updated: 117, photos: 117, names: 0 },
    expect.anything(),
  )
  expect(notice).toBe('117 produto(s) atualizado(s). 3 precisaram de nova consulta: Sem resultado confirmado.')
})

test('a batch that fails leaves what was written before it', async () => {
  // The second call rejects, so the third is never made and only one batch counts.
  const apply = vi.fn().mockResolvedValueOnce(written(50)).mockRejectedValueOnce(new Error('Pause a consulta'))
  const { failure, updated, batches } = await applyInBatches(chosen, apply, () => {})
  expect([updated, batches, (failure as Error).message]).toEqual([50, 1, 'Pause a consulta'])
})
