/*
 * Proposes a choice for each refresh row, tells which choices would change something, and writes
 * the chosen ones in batches. The numbers in a choice are positions in the row's own titles and
 * photos, so they mean nothing without that row.
 */
import type { ResultOf } from '../../../main/program/channels'

export type RefreshRow = NonNullable<ResultOf<'products:catalog-refresh:next'>['row']>

/** What to take over for one product; -1 keeps what it has. */
export type RefreshChoice = { key: string; enabled: boolean; title: number; photo: number }

/**
 * Takes the first photo found, but the first title only when names is set; otherwise the title
 * stays at -1.
 */
export const firstChoice = ({ key, found, titles, photos }: RefreshRow, names: boolean): RefreshChoice => ({
  key,
  enabled: found,
  title: names && titles.length ? 0 : -1,
  photo: photos.length ? 0 : -1,
})

/**
 * An enabled choice with -1 for both would change nothing, so it does not count.
 */
export const isChosen = (choice: RefreshChoice | undefined): choice is RefreshChoice =>
  !!choice?.enabled && (choice.title >= 0 || choice.photo >= 0)

export type RefreshProgress = { done: number; total: number; updated: number; photos: number; names: number }

type Apply = (
  choices: { key: string; title: number; photo: number }[],
) => Promise<ResultOf<'products:catalog-refresh:apply'>>

/**
 * Sends the choices in batches of 50, one after the other. What was written stays written when a later batch fails, so
 * the failure says how much that was.
 */
export async function applyInBatches(
  chosen: readonly RefreshChoice[],
  apply: Apply,
  tell: (progress: RefreshProgress, applied: readonly RefreshChoice[]) => void,
): Promise<{ notice: string; failure?: unknown; updated: number; batches: number }> {
  const progress: RefreshProgress = { done: 0, total: chosen.length, updated: 0, photos: 0, names: 0 }
  const skipped: string[] = []
  let batches = 0
  try {
    for (let from = 0; from < chosen.length; from += 50) {
      const batch = chosen.slice(from, from + 50)
      const answer = await apply(batch.map(({ key, title, photo }) => ({ key, title, photo })))
      // Counted after the await, so a batch that was rejected is not included.
      batches++
      progress.done += batch.length
      progress.updated += answer.updated
      progress.photos += answer.updatedPhotos
      progress.names += answer.updatedNames
      skipped.push(...answer.skipped.map(({ reason }) => reason))
      // A copy, because the next round goes on changing progress.
      tell({ ...progress }, batch)
    }
  } catch (failure) {
    // An exception from tell ends up here too, after its batch was already counted.
    return { notice: '', failure, updated: progress.updated, batches }
  }
  // Gives the number of all that were skipped but quotes only the first reason.
  const left = skipped.length ? ` ${skipped.length} precisaram de nova consulta: ${skipped[0]}` : ''
  return { notice: `${progress.updated} produto(s) atualizado(s).${left}`, updated: progress.updated, batches }
}
