import type { Page } from 'playwright-core'

/** From now on the page's questions to this channel leave that much later, until it is loaded anew. */
export const askLate = (page: Page, channel: string, milliseconds: number): Promise<void> =>
  page.evaluate(
    ([channel, milliseconds]) => {
      const { send } = WebSocket.prototype
      WebSocket.prototype.send = function (data) {
        if (String(data).includes(channel)) setTimeout(() => send.call(this, data), milliseconds)
        else send.call(this, data)
      }
    },
    [channel, milliseconds] as const,
  )
