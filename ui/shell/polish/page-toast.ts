/**
 * Builds toasts directly in the document, without React. The region is created on first use and
 * shared afterwards; each toast starts hiding after 4500 ms and is removed 250 ms later.
 */
const region = 'v653-toast-region'

/** Speaks even when the screens cannot: it needs nothing but the page. */
export function showPageToast(message: string, type = 'info'): void {
  let place = document.getElementById(region)
  if (!place) {
    place = document.createElement('div')
    place.id = region
    place.setAttribute('aria-live', 'polite')
    document.body.append(place)
  }
  const toast = document.createElement('div')
  toast.className = `v653-toast v653-${type}`
  toast.textContent = message
  place.append(toast)
  setTimeout(() => toast.classList.add('show'), 10)
  setTimeout(() => {
    toast.classList.remove('show')
    setTimeout(() => toast.remove(), 250)
  }, 4500)
}
