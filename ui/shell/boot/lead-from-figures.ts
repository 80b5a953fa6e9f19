import { leadOnFrom } from '../kit/fields/next-field'

/**
 * Enter ends a figure and leaves the focus nowhere: the one that is typed next would take its place. Where no screen has a
 * use for the press, it leads to the next field.
 */
export function leadFromFigures(): void {
  let left: HTMLInputElement | undefined
  let leads = false
  window.addEventListener(
    'keydown',
    event => {
      const { key, ctrlKey, repeat, target } = event
      const isFigure = target instanceof HTMLInputElement && target.inputMode === 'decimal'
      left = key === 'Enter' && !ctrlKey && !repeat && isFigure ? target : undefined
      // Held down, the press would go through all fields, and press the corner.
      if (leads && repeat) event.preventDefault()
      else leads = false
    },
    true,
  )
  // Follows the same press once every screen has heard it, and not at all if one of them has used it.
  window.addEventListener(
    'keypress',
    () => {
      if (!left || document.activeElement !== document.body) return
      leadOnFrom(left)
      leads = true
    },
    true,
  )
}
