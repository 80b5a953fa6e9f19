/*
 * Opens a page in the shared hidden browser, sizes it and prints it to PDF bytes. The page is
 * created once, on the first start(), and pdf() waits for it. Size and zoom may be set before or
 * after that: they are stored first, and the page takes them over when it opens or, if it is
 * already there, at once.
 */
import { escapeHtml } from '../../common/text'
import type { PdfOptions, Window, WindowOptions } from '../types'
import type { HiddenBrowser } from './hidden-browser'
import { Page } from './page'
import { PageWindow, type Surroundings } from './window'

const A4 = { width: 8.27, height: 11.69 }

/** A page that nobody sees: receipts, reports and labels on their way to paper or to a file. */
export class HiddenWindow extends PageWindow {
  #started: Promise<Page> | null = null
  #zoom = 1

  constructor(
    options: WindowOptions,
    around: Surroundings,
    private readonly hidden: HiddenBrowser,
  ) {
    super(options, around)
  }

  protected start(): Promise<Page> {
    // The promise is kept, not the page, so calls that overlap during the opening share one
    // target. A failed opening is kept too, and later calls get the same rejection.
    this.#started ??= this.#open()
    return this.#started
  }

  async #open(): Promise<Page> {
    const browser = await this.hidden.running()
    // A window with a session gets a browser context of its own, so its cookies and storage stay
    // apart. Without one the id is undefined and the page opens in the default context.
    const { browserContextId } = this.options.session
      ? await browser.call('Target.createBrowserContext', { disposeOnDetach: true })
      : {}
    const { targetId } = await browser.call('Target.createTarget', { url: 'about:blank', browserContextId })
    const page = await Page.attach(browser, targetId, { ...this.around.rules, ...this.options })
    this.follow(page)
    // Granting an empty list refuses every permission in that context. Scripts are switched off
    // only for an explicit false; undefined leaves them on.
    await Promise.all([
      browser.call('Browser.grantPermissions', { permissions: [], browserContextId }),
      page.call('Emulation.setScriptExecutionDisabled', { value: this.options.scripts === false }),
      this.#measure(page),
    ])
    // A window destroyed during the opening may have called end() before there was a page to
    // close, which does nothing. The closing is therefore repeated here.
    if (this.destroyed()) this.end()
    if (browserContextId) {
      page.on('closed', () => browser.call('Target.disposeBrowserContext', { browserContextId }).catch(() => {}))
    }
    return page
  }

  async #measure(page: Page): Promise<void> {
    const { width, height } = this.area
    // The protocol takes whole pixels, hence the rounding. With an area of 400 by 300 and a zoom
    // of 2 the page is still laid out 400 wide, but its picture has 800 by 600 pixels.
    await page.call('Emulation.setDeviceMetricsOverride', {
      width: Math.round(width),
      height: Math.round(height),
      deviceScaleFactor: this.#zoom,
      mobile: false,
    })
  }

  protected end(): void {
    this.page?.browser.call('Target.closeTarget', { targetId: this.page.target }).catch(() => {})
  }

  state(): ReturnType<Window['state']> {
    const { area } = this
    return {
      area: { ...area },
      visible: false,
      minimised: false,
      maximised: false,
      fullScreen: false,
      kiosk: false,
      onTop: false,
    }
  }

  /** The layout stays; pictures of the page get this many times its pixels. */
  zoom(factor: number): void {
    this.#zoom = factor
    if (this.page) this.#measure(this.page).catch(() => {})
  }

  contentSize(width: number, height: number): void {
    this.area = { ...this.area, width, height }
    if (this.page) this.#measure(this.page).catch(() => {})
  }

  async pdf(options: PdfOptions): Promise<Uint8Array> {
    const { page: size, landscape = false, margin, preferPageSize = false, footer = '' } = options
    // Paper sizes and margins are in inches, as A4 shows, and another size is passed on as it is:
    // a roll 80 mm wide is about 3.15.
    const { width, height } = size === 'A4' ? A4 : size
    const page = await this.start()
    const { stream } = await page.call('Page.printToPDF', {
      transferMode: 'ReturnAsStream',
      printBackground: true,
      // Marks for screen readers make a year's report twenty times as large, and twice as slow.
      generateTaggedPDF: false,
      preferCSSPageSize: preferPageSize,
      landscape,
      paperWidth: width,
      paperHeight: height,
      marginTop: margin,
      marginBottom: margin,
      marginLeft: margin,
      marginRight: margin,
      ...(footer && { displayHeaderFooter: true, headerTemplate: '<i></i>', footerTemplate: footerPage(footer) }),
    })
    return readStream(page, stream!)
  }
}

/** In pieces: a year's report in one would keep the till waiting. */
async function readStream(page: Page, handle: string): Promise<Uint8Array> {
  const parts: Uint8Array[] = []
  // The piece is stored before eof is looked at, because the last answer may still carry data. A
  // file of 1,200,000 bytes needs at least three reads of 524,288.
  for (let whole = false; !whole; ) {
    const { data, eof } = await page.call('IO.read', { handle, size: 512 * 1024 })
    parts.push(Buffer.from(data, 'base64'))
    whole = eof
  }
  // Nobody waits for the closing, and its failure does not cost the bytes already read.
  page.call('IO.close', { handle }).catch(() => {})
  return Buffer.concat(parts)
}

/** The browser lays it out by itself, apart from the document and its styles. */
const footerPage = (text: string) =>
  `<div style="width:100%;padding-right:36px;font:8px Arial,sans-serif;color:#777;text-align:right">${escapeHtml(text)
    .replace('{page}', '<span class="pageNumber"></span>')
    .replace('{pages}', '<span class="totalPages"></span>')}</div>`
