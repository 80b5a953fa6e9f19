import { leadOnFrom, nextField } from '../kit/fields/next-field'

type Left = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

function isLeftByEnter(field: EventTarget | null): field is Left {
  if (field instanceof HTMLInputElement) return field.inputMode === 'decimal'
  if (field instanceof HTMLSelectElement) return field.closest('form, .modal') !== null
  return field instanceof HTMLTextAreaElement && nextField(field)?.closest('.pin') instanceof Element
}

/**
 * Enter ends a figure and leaves the focus nowhere: the one that is typed next would take its place. A form's list it would
 * open, choose what stands there, and open it again. Behind a reason comes the PIN: on another line of it everybody would
 * read the figures. Where no screen has a use for the press, it leads to the next field.
 */
export function leadOnEnter(): void {
  let left: Left | undefined
  let leads = false
  window.addEventListener(
    'keydown',
    event => {
      const { key, ctrlKey, shiftKey, repeat, target } = event
      left = key === 'Enter' && !ctrlKey && !shiftKey && !repeat && isLeftByEnter(target) ? target : undefined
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
      const stays = left instanceof HTMLInputElement ? document.body : left
      if (!left || document.activeElement !== stays) return
      // The last one of a place without a corner opens as ever.
      if (nextField(left)) event.preventDefault()
      leadOnFrom(left)
      leads = true
    },
    true,
  )
}
