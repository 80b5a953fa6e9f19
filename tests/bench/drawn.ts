import type { Page } from 'playwright-core'

type Watched = Window & { keyAt: number; drawn: Promise<number> }

/** From the moment of a key until what it brings about has been drawn, as the page's own clock has it. */
export async function untilDrawn(page: Page, key: string, shows: string): Promise<number> {
  await page.evaluate(selector => {
    const watched = window as unknown as Watched
    const before = watched.keyAt
    watched.drawn = new Promise((resolve, reject) => {
      setTimeout(() => reject(new Error(`${selector} did not appear.`)), 10_000)
      const look = () => {
        if (watched.keyAt === before || !document.querySelector(selector)) return requestAnimationFrame(look)
        // The frame that shows it ends behind this one's callbacks.
        setTimeout(() => resolve(performance.now() - watched.keyAt))
      }
      requestAnimationFrame(look)
    })
  }, shows)
  await page.keyboard.press(key)
  return page.evaluate(() => (window as unknown as Watched).drawn)
}
