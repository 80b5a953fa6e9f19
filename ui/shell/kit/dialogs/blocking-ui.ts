const blockers = [
  '[data-quorvo-blocking-ui="true"]',
  '.modal-backdrop',
  '.modal-overlay',
  '.modal-layer',
  '.checkout-quick-overlay-v1010',
  '.quick-payment-overlay-r87',
  '.checkout-pending-overlay-v941',
  '.guided-tour-overlay-v1080',
  '.notification-center-drawer-v651',
  '.fiscal-emission-overlay:not(.is-background-v1079)',
  '[role="dialog"][aria-modal="true"]',
].join()

/** True while something lies over the screen: scanner, shortcuts and focus keeping wait for it to go. */
export function isBlockingUiOpen(): boolean {
  return document.body.classList.contains('quorvo-blocking-ui-open') || !!document.querySelector(blockers)
}

const depthMark = 'data-quorvo-blocking-ui-depth'
let overflowBefore = ''

/** One more dialog lies over the page: it does not scroll until the last one is gone. */
export function enterBlockingUi(): void {
  const { body } = document
  const depth = Number(body.getAttribute(depthMark)) || 0
  if (depth === 0) {
    overflowBefore = body.style.overflow
    body.style.overflow = 'hidden'
  }
  body.setAttribute(depthMark, String(depth + 1))
  body.classList.add('quorvo-blocking-ui-open')
}

export function leaveBlockingUi(): void {
  const { body } = document
  const depth = Math.max(0, (Number(body.getAttribute(depthMark)) || 1) - 1)
  if (depth > 0) {
    body.setAttribute(depthMark, String(depth))
    return
  }
  body.removeAttribute(depthMark)
  body.classList.remove('quorvo-blocking-ui-open')
  body.style.overflow = overflowBefore
}
