/*
 * Drives one page of a running browser over its own command session and turns the browser's events
 * into a few of its own. `attach` subscribes before it enables anything, so that no early event is
 * lost. From then on the listeners keep the shared state (address, expected and wanted targets,
 * crash and dialog state), and commands, paused requests and closing questions are decided by it.
 * An `open` runs from Page.navigate through the paused document request to the load event, which
 * settles the promise made in `#done`.
 */
import { pathToFileURL } from 'node:url'
import { Events, type Listener } from '../events'
import { Bitmap, type JpegEncoder, readPng } from '../picture'
import type { Area, Desktop, Picture, Window } from '../types'
import type { BrowserProcess, Command, Input, Result } from './process'

type EmbedHeaders = Parameters<Desktop['embedHeaders']>[1]
type SchemeAnswer = Parameters<Desktop['serve']>[1]
/**
 * The keys of `schemes` become interception patterns once, in `attach`; its values are looked up
 * at each request. A scheme added after attaching is therefore caught only when a document is
 * requested from it.
 */
export type PageRules = {
  schemes: Map<string, SchemeAnswer>
  encodeJpeg: JpegEncoder
  /**
   * Asked with the full address, and only when it is neither the expected nor the current
   * document. Without this rule the answer is no.
   */
  mayNavigate?(address: string): boolean
  onNewWindow?(address: string): void
  /** The person closes the page. False keeps it. */
  mayClose?(): boolean
}

export function targetAddress(target: Parameters<Window['load']>[0]): string {
  if ('address' in target) return target.address
  const address = pathToFileURL(target.file)
  if (target.fragment) address.hash = target.fragment
  return address.href
}

const BLANK = 'about:blank'
const withoutFragment = (address: string) => address.split('#')[0] ?? ''

// The numbers that callers know of; every other failure is -2.
const CODES: Record<string, number> = {
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_ACCESS_DENIED: -10,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
}

export function aborted(): Error {
  return Object.assign(new Error('ERR_ABORTED (-3)'), { code: 'ERR_ABORTED' })
}

/** One page of a running browser: what it may do, what it shows, and what happens to it. */
export class Page {
  readonly #events = new Events()
  address = ''
  embedHeaders: EmbedHeaders | null = null
  /**
   * While this stands, `call` refuses everything but Page.navigate. A new top document or `free`
   * clears it.
   */
  #crashed = false
  #closed = false
  /** Where the program itself is taking the page. */
  #expected: string | null = null
  /** The program has opened something; the page that the browser started with is nobody's. */
  #used = false
  /** Where the page wants to go by itself. */
  #wanted: string | null = null
  /**
   * Loader id of the last top document whose load event was accepted.
   */
  #finished = ''
  #script: string | null = null
  /**
   * Dialogs open now. A page that waits in one does not answer, yet it is not hung.
   */
  #dialogs = 0
  #silent: NodeJS.Timeout | null = null
  #hung = false

  private constructor(
    readonly browser: BrowserProcess,
    readonly target: string,
    private readonly session: string,
    private readonly rules: PageRules,
  ) {}

  static async attach(browser: BrowserProcess, target: string, rules: PageRules): Promise<Page> {
    const { sessionId } = await browser.call('Target.attachToTarget', { targetId: target, flatten: true })
    const page = new Page(browser, target, sessionId, rules)
    page.#listen()
    // A scheme `app` gives the pattern `app:*`, paused for every kind of resource. Other addresses
    // are paused only for documents, so ordinary pictures and scripts need no answer from here.
    const own = [...rules.schemes.keys()].map(name => ({ urlPattern: `${name}:*` }))
    await Promise.all([
      page.call('Page.enable'),
      page.call('Inspector.enable'),
      page.call('Page.setLifecycleEventsEnabled', { enabled: true }),
      page.call('Fetch.enable', { patterns: [...own, { urlPattern: '*', resourceType: 'Document' }] }),
    ])
    return page
  }

  on(event: 'loaded' | 'closed' | 'navigated' | 'crashed' | 'hung' | 'responsive', listener: Listener): void {
    this.#events.on(event, listener)
  }

  call<C extends Command>(command: C, params?: Input<C>): Promise<Result<C>> {
    if (this.#crashed && command !== 'Page.navigate') return Promise.reject(new Error('A página foi encerrada.'))
    return this.browser.call(command, params, this.session)
  }

  /** Gives every document that is opened from now on this script before its own. */
  async prepare(script: string): Promise<void> {
    // Without the removal, the earlier script would still run in each new document beside the new
    // one.
    if (this.#script) await this.call('Page.removeScriptToEvaluateOnNewDocument', { identifier: this.#script })
    this.#script = (await this.call('Page.addScriptToEvaluateOnNewDocument', { source: script })).identifier
  }

  /** Makes a page that is busy without an end, or broke down, answer again. */
  async free(): Promise<void> {
    if (this.#crashed) {
      this.#expected = BLANK
      // This has to come before the flag is cleared: it is the one command that `call` lets
      // through on a crashed page.
      await this.call('Page.navigate', { url: BLANK })
      this.#crashed = false
    }
    // Stopping the script lets the outstanding probe of `watch` be answered, and that is what
    // clears `#hung` and reports 'responsive'.
    if (this.#hung) await this.call('Runtime.terminateExecution').catch(() => {})
  }

  /** Opens an address and waits until it is there. The failure carries the browser's code and text. */
  async open(address: string): Promise<void> {
    // Set before the command, because the document request is paused while Page.navigate is still
    // unanswered, and `#mayGo` must already know the address.
    this.#expected = withoutFragment(address)
    try {
      const { loaderId, errorText } = await this.call('Page.navigate', { url: address })
      if (errorText?.includes('ERR_ABORTED')) throw aborted()
      if (errorText) {
        // `net::ERR_NAME_NOT_RESOLVED` loses its prefix and gets -105; a text that is not in the
        // table, such as `ERR_TIMED_OUT`, gets -2.
        const text = errorText.replace('net::', '')
        throw Object.assign(new Error(`${text} (${CODES[text] ?? -2}) ${address}`), {
          code: text,
          number: CODES[text] ?? -2,
          text,
        })
      }
      // The same document at another fragment: whoever loads wants it fresh.
      if (!loaderId) await this.call('Page.reload')
      // With a loader id only that document's load counts; after a reload there is none, and the
      // next load of the top frame will do.
      await this.#done(loaderId)
      // The back button of a mouse must not lead to what was there before.
      await this.call('Page.resetNavigationHistory')
    } finally {
      // Cleared after a failure too, so that the page's own navigations are again judged by the
      // rules.
      this.#expected = null
    }
  }

  #done(loader: string | undefined): Promise<void> {
    // The load event can overtake the answer to Page.navigate; waiting for it then would never
    // end.
    if (loader && this.#finished === loader) return Promise.resolve()
    return new Promise((resolve, reject) => {
      const over = new Events()
      this.#waits.add(over)
      over.on('finished', (id: string) => {
        if (loader && id !== loader) return
        this.#waits.delete(over)
        resolve()
      })
      over.on('gone', () => {
        this.#waits.delete(over)
        reject(aborted())
      })
    })
  }
  /**
   * One emitter for each wait in `#done`. Its listeners take it out when told, so the senders go
   * through a copy.
   */
  readonly #waits = new Set<Events>()

  async run<T>(script: string): Promise<T> {
    const answer = await this.call('Runtime.evaluate', {
      expression: script,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    })
    // A script that throws, or whose promise rejects, still counts as an answered command; the
    // failure is found only here.
    if (answer.exceptionDetails) {
      const { exception, text } = answer.exceptionDetails
      throw new Error(exception?.description ?? text)
    }
    return answer.result.value as T
  }

  async style(css: string): Promise<void> {
    // The closing `, 0` makes the result a plain number, so no element has to be serialized.
    // JSON.stringify makes the css a valid script literal, quotes and line breaks included.
    await this.run(
      `document.head.appendChild(Object.assign(document.createElement('style'), { textContent: ${JSON.stringify(css)} })), 0`,
    )
  }

  async contentHeight(): Promise<number> {
    // Rounded up so that a partial last row is kept: 1200.25 gives 1201.
    return Math.ceil((await this.call('Page.getLayoutMetrics')).cssContentSize.height)
  }

  /** An area in the page's own pixels; without one, what the window shows. */
  async capture(area?: Area): Promise<Picture> {
    const { data } = await this.call('Page.captureScreenshot', {
      format: 'png',
      ...(area && { clip: { ...area, scale: 1 }, captureBeyondViewport: true }),
    })
    const picture = readPng(Buffer.from(data, 'base64'))
    if (!picture) throw new Error('A captura da página não pôde ser lida.')
    return new Bitmap(picture.pixels, picture.width, picture.height, this.rules.encodeJpeg)
  }

  /** Notices a page that no longer answers, and when it answers again. */
  watch(limit: number): void {
    // With a limit of 10000 a probe leaves every 5000 ms, and one still unanswered after 10000 ms
    // reports 'hung'. No new probe starts while hung, since the answer to an old one ends that
    // state.
    this.#silent = setInterval(async () => {
      if (this.#hung || this.#crashed || this.#dialogs) return
      const late = setTimeout(() => {
        // Looked at again because a dialog, crash or closing may have come since the probe was
        // sent.
        if (this.#crashed || this.#closed || this.#dialogs) return
        this.#hung = true
        this.#events.emit('hung')
      }, limit)
      await this.call('Runtime.evaluate', { expression: '0' }).catch(() => {})
      clearTimeout(late)
      if (this.#hung && !this.#crashed) this.#events.emit('responsive')
      this.#hung = false
    }, limit / 2)
    this.#silent.unref()
  }

  #listen(): void {
    const { browser, session, rules } = this
    // A page target shares its id with its top frame, so this comparison keeps embedded frames
    // out.
    const top = this.target
    browser.on(session, 'Fetch.requestPaused', request => {
      const answered = this.#answer(request.requestId, request, request.frameId === top)
      // A paused request stays paused until somebody answers it, so a failure here must still end
      // it.
      answered.catch(() =>
        this.call('Fetch.failRequest', { requestId: request.requestId, errorReason: 'Failed' }).catch(() => {}),
      )
    })
    browser.on(session, 'Page.windowOpen', ({ url }) => rules.onNewWindow?.(url))
    browser.on(session, 'Page.frameRequestedNavigation', ({ frameId, url }) => {
      if (frameId !== top) return
      this.#wanted = url
      // Some never come to anything, such as a mail address; the next closing is not theirs.
      setTimeout(() => {
        // The comparison keeps this timer from wiping a newer wish for another address.
        if (this.#wanted === url) this.#wanted = null
      }, 1000).unref()
    })
    browser.on(session, 'Page.frameClearedScheduledNavigation', ({ frameId }) => {
      if (frameId === top) this.#wanted = null
    })
    browser.on(session, 'Page.frameNavigated', ({ frame }) => {
      if (frame.id !== top) return
      this.#wanted = null
      this.#crashed = false
      // Stays true once set; until then load events are ignored.
      this.#used ||= this.#expected !== null
      this.address = frame.url + (frame.urlFragment ?? '')
      // A new top document that the program did not ask for means that what is waited for will not
      // load.
      for (const wait of [...this.#waits]) if (this.#expected === null) wait.emit('gone')
    })
    browser.on(session, 'Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== top) return
      this.address = url
      this.#events.emit('navigated', url)
    })
    browser.on(session, 'Page.lifecycleEvent', ({ frameId, loaderId, name }) => {
      if (frameId !== top || name !== 'load' || !this.#used || this.address === BLANK) return
      this.#finished = loaderId
      for (const wait of [...this.#waits]) wait.emit('finished', loaderId)
      // The browser asks before it closes a page only when somebody has touched it.
      this.call('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {})
      this.#events.emit('loaded')
    })
    browser.on(session, 'Page.javascriptDialogOpening', ({ type }) => {
      this.#dialogs++
      if (type !== 'beforeunload') return
      // The program's own navigation may always leave. One that the page wants follows `#mayGo`;
      // with neither, it is a closing, which `mayClose` decides and which is allowed without that
      // rule.
      const accept =
        this.#expected !== null || (this.#wanted !== null ? this.#mayGo(this.#wanted) : (rules.mayClose?.() ?? true))
      this.#wanted = null
      this.call('Page.handleJavaScriptDialog', { accept }).catch(() => {})
    })
    browser.on(session, 'Page.javascriptDialogClosed', () => {
      // Kept from going below zero, since -1 would count as an open dialog and silence `watch`.
      this.#dialogs = Math.max(0, this.#dialogs - 1)
    })
    browser.on(session, 'Inspector.targetCrashed', () => {
      this.#crashed = true
      this.#hung = false
      // Commands that will get no answer are rejected here, and the waits for a load in `#leave`,
      // before listeners hear of the crash.
      browser.abandon(session)
      this.#leave()
      this.#events.emit('crashed')
    })
    // Comes as well when the whole browser ends, because BrowserProcess then emits it for each
    // session left.
    browser.on(session, 'Target.detachedFromTarget', () => {
      this.#closed = true
      if (this.#silent) clearInterval(this.#silent)
      this.#leave()
      this.#events.emit('closed')
    })
  }

  #leave(): void {
    for (const wait of [...this.#waits]) wait.emit('gone')
  }

  #mayGo(address: string): boolean {
    const plain = withoutFragment(address)
    return (
      plain === this.#expected ||
      plain === withoutFragment(this.address) ||
      (this.rules.mayNavigate?.(address) ?? false)
    )
  }

  async #answer(
    requestId: string,
    { request, resourceType }: { request: { url: string; headers: Record<string, string> }; resourceType: string },
    top: boolean,
  ): Promise<void> {
    // Own schemes are answered before the navigation check, so `#mayGo` is not asked about them
    // here.
    const own = this.rules.schemes.get(request.url.split(':')[0] ?? '')
    if (own) {
      const { status, headers, body } = await own(request.url)
      await this.call('Fetch.fulfillRequest', {
        requestId,
        responseCode: status,
        responseHeaders: Object.entries({ 'Access-Control-Allow-Origin': '*', ...headers }).map(([name, value]) => ({
          name,
          value,
        })),
        body: Buffer.from(body ?? []).toString('base64'),
      })
    } else if (top && resourceType === 'Document' && !this.#mayGo(request.url)) {
      await this.call('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    } else {
      // Only requests outside the top frame may get changed headers. Without a change `headers`
      // stays undefined and the browser sends its own.
      const changed = top ? null : this.embedHeaders?.(request.url, request.headers)
      const headers = changed ? Object.entries(changed).map(([name, value]) => ({ name, value })) : undefined
      await this.call('Fetch.continueRequest', { requestId, headers })
    }
  }
}
