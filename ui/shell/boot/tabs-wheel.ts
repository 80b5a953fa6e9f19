/** A row of tabs has no scroll bar. Where it is longer than its place, the wheel of the mouse moves it. */
export function moveTabsByWheel(): void {
  // Listened to where the mouse is alone: elsewhere the page scrolls without asking.
  document.addEventListener('pointerover', ({ target }) => {
    const row = target instanceof Element && target.closest<HTMLElement>('.tabs')
    if (row) row.addEventListener('wheel', move, { passive: false })
  })
}

/** One function for all: a row that has it takes no second one. */
function move(event: WheelEvent): void {
  const { deltaX, deltaY, ctrlKey, shiftKey } = event
  const row = event.currentTarget as HTMLElement
  if (deltaX || ctrlKey || shiftKey || row.scrollWidth <= row.clientWidth) return
  event.preventDefault()
  row.scrollLeft += deltaY
}
