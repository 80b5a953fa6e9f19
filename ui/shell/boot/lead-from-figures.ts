import { leadOnFrom, nextField } from '../kit/fields/next-field'

/**
 * Enter ends a figure and leaves the focus nowhere: the one that is typed next would take its place. A form's list it would
 * open, choose what stands there, and open it again. Where no screen has a use for the press, it leads to the next field.
 */
export function leadFromFigures(): void {
  let left: HTMLInputElement | HTMLSelectElement | undefined
  let leads = false
  window.addEventListener(
    'keydown',
    event => {
      const { key, ctrlKey, repeat, target } = event
      const isFigure = target instanceof HTMLInputElement && target.inputMode === 'decimal'
      const isList = target instanceof HTMLSelectElement && target.closest('form, .modal') !== null
      left = key === 'Enter' && !ctrlKey && !repeat && (isFigure || isList) ? target : undefined
      // Held down, the press would go through all fields, and press the corner.
      if (leads && repeat) event.preventDefault()
      else leads = false
    },
    true,
  )
  // Follows the same press once every screen has heard it, and not at all if one of them has used it.
  window.addEventListener(
    'keypress',
    event => {
      const stays = left instanceof HTMLSelectElement ? left : document.body
      if (!left || document.activeElement !== stays) return
      // The last one of a place without a corner opens as ever.
      if (nextField(left)) event.preventDefault()
      leadOnFrom(left)
      leads = true
    },
    true,
  )
}
