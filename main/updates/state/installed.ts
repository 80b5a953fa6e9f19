import { state } from '../../frame/state'

/**
 * Only an installed program can be replaced by a newer one. A development start passes for one where somebody tries the
 * updates, and for nothing else.
 */
export function updatesRunHere(): boolean {
  const { QUORVO_SKIP_UPDATE, QUORVO_TRY_UPDATE } = process.env
  return QUORVO_SKIP_UPDATE !== '1' && (state.desktop.packaged || QUORVO_TRY_UPDATE === '1')
}
