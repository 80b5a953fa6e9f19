import type { BrowserProcess } from './process'

/**
 * Closes the browser's developer tools as soon as they open, by whichever way. From there anybody at the till could read
 * what is typed into the page, the owner's PIN too. The menu of a field stays, for cutting and pasting.
 */
export async function keepDeveloperToolsClosed(browser: BrowserProcess): Promise<void> {
  const look = ({ targetInfo: { targetId, url } }: { targetInfo: { targetId: string; url: string } }) => {
    if (url.startsWith('devtools:')) browser.call('Target.closeTarget', { targetId }).catch(() => {})
  }
  browser.on('', 'Target.targetCreated', look)
  browser.on('', 'Target.targetInfoChanged', look)
  // Without a filter the browser tells nothing of its own tools.
  await browser.call('Target.setDiscoverTargets', { discover: true, filter: [{}] })
}
