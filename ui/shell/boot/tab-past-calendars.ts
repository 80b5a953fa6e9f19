/**
 * Behind a date's last figure, and in front of it on the way back, stands the browser's own calendar button: a date or a
 * figure typed there is lost. While Tab is pressed it is not there, wherever the mouse rests.
 */
export function tabPastCalendars(): void {
  const root = document.documentElement
  window.addEventListener(
    'keydown',
    ({ key }) => {
      if (key !== 'Tab') return
      root.toggleAttribute('data-tabbing', true)
      // The focus has moved by then, and nothing is drawn before.
      setTimeout(() => root.removeAttribute('data-tabbing'))
    },
    true,
  )
}
