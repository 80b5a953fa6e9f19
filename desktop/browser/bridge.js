// Runs in the page before its own scripts. The desktop layer sends this text with the call at its end.
// biome-ignore-all lint/correctness/noUnusedVariables: called by the line that the layer adds

/**
 * settings: { page, socket, version, shell, tools, swallowed, schemes }
 * page: the one document that may use the bridge. shell: true in the program's own window, false in any other browser.
 * swallowed: keys that the program keeps from the page. schemes: own schemes and where another browser finds them.
 */
function startBridge(settings, extend) {
  if (window !== window.top || location.href.split('#')[0] !== settings.page) return

  const waiting = new Map()
  const listeners = new Map()
  const unsent = []
  let line = null
  let last = 0

  function connect() {
    line = new WebSocket(settings.socket)
    line.onopen = () => {
      for (const text of unsent.splice(0)) line.send(text)
    }
    line.onmessage = ({ data }) => receive(JSON.parse(data))
    line.onclose = () => {
      // What never left is given up with the rest: whoever hears of a failure must not find it done later.
      unsent.length = 0
      for (const [, [, reject]] of waiting) reject(new Error('A ligação com o programa foi interrompida.'))
      waiting.clear()
      setTimeout(connect, 500)
    }
  }

  function send(message) {
    const text = JSON.stringify(message)
    if (line.readyState === WebSocket.OPEN) line.send(text)
    else unsent.push(text)
  }

  function receive([kind, a, b, c]) {
    if (kind === 'answer' || kind === 'failure') {
      const [resolve, reject] = waiting.get(a) ?? []
      waiting.delete(a)
      if (kind === 'answer') resolve?.(b)
      else reject?.(new Error(b))
    } else if (kind === 'push') {
      for (const listener of [...(listeners.get(a) ?? [])]) {
        try {
          listener(b)
        } catch (error) {
          reportError(error)
        }
      }
    } else if (kind === 'keys') {
      settings.swallowed = a
    } else if (kind === 'reload') {
      location.reload()
    } else if (kind === 'do') {
      tasks[b](c).then(
        result => send(['done', a, result]),
        () => send(['done', a, null]),
      )
    }
  }

  function invoke(channel, payload) {
    return new Promise((resolve, reject) => {
      const id = ++last
      // Nothing stays nothing on the other side; inside a list it would become null.
      send(payload === undefined ? ['request', id, String(channel)] : ['request', id, String(channel), payload])
      waiting.set(id, [resolve, reject])
    })
  }

  function on(channel, listener) {
    const own = value => listener(value)
    if (!listeners.has(channel)) listeners.set(channel, new Set())
    listeners.get(channel).add(own)
    return () => listeners.get(channel).delete(own)
  }

  function expose(name, api) {
    Object.defineProperty(window, name, { value: Object.freeze(api), enumerable: true })
  }

  connect()
  expose('quorvo', { invoke, on, getVersion: () => settings.version })
  extend?.({ invoke, on, expose })

  addEventListener(
    'keydown',
    event => {
      if (!settings.swallowed.includes(combination(event))) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  if (settings.shell) {
    // The page has every key first and finds it untouched; only then is it kept from the browser.
    const keep = event => belongsToBrowser(event) && event.preventDefault()
    addEventListener(
      'keydown',
      event => {
        if (!belongsToBrowser(event)) return
        addEventListener('keydown', keep, { once: true })
        for (const name of ['stopPropagation', 'stopImmediatePropagation']) {
          event[name] = () => {
            event.preventDefault()
            Event.prototype[name].call(event)
          }
        }
      },
      true,
    )
    addEventListener('contextmenu', event => {
      const editable = event.target.closest?.('input, textarea, [contenteditable]')
      if (!editable || settings.swallowed.length) event.preventDefault()
    })
    // With the wheel a page would be zoomed for good: the keys that undo it are the program's. The listener stands only
    // while it is needed, for every other turn of the wheel would have to wait for it.
    const keepSize = event => event.ctrlKey && event.preventDefault()
    addEventListener('keydown', event => {
      if (event.key === 'Control') addEventListener('wheel', keepSize, { passive: false })
    })
    addEventListener('keyup', event => {
      if (event.key === 'Control') removeEventListener('wheel', keepSize)
    })
    addEventListener('DOMContentLoaded', () => {
      document.documentElement.spellcheck = false
    })
    // The browser asks before closing only when a page wants it to; the program then decides.
    addEventListener('beforeunload', event => event.preventDefault())
  } else {
    showOwnSchemes(settings.schemes)
  }

  function combination(event) {
    const held = [event.altKey && 'alt', event.ctrlKey && 'control', event.shiftKey && 'shift', event.metaKey && 'meta']
    return [...held.filter(Boolean), event.key?.toLowerCase()].join('+')
  }

  /** Printing, reloading, zooming, finding, help: the program's window has no browser commands. Editing keys stay. */
  function belongsToBrowser(event) {
    const key = event.key?.toLowerCase() ?? ''
    if (settings.tools && (key === 'f12' || (event.ctrlKey && event.shiftKey && 'ijc'.includes(key)))) return false
    if (/^f([1-9]|1[0-2])$/.test(key) || /^browser/.test(key)) return true
    if (event.altKey && !event.ctrlKey) return ['arrowleft', 'arrowright', 'home', 'd', 'e', 'f'].includes(key)
    if (!event.ctrlKey || event.altKey) return false
    // Copying is the field's; with Shift it opens the browser's tools.
    return (
      (event.shiftKey && key === 'c') ||
      !/^(a|c|v|x|z|y|insert|arrow.*|home|end|backspace|delete|enter|control|shift)$/.test(key)
    )
  }

  /** Another browser cannot open the program's own addresses, so they are turned into ordinary ones. */
  function showOwnSchemes(schemes) {
    const ordinary = value => {
      const text = String(value)
      const scheme = Object.keys(schemes).find(name => text.startsWith(`${name}:`))
      return scheme ? schemes[scheme] + encodeURIComponent(text) : value
    }
    const { set, get } = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')
    Object.defineProperty(HTMLImageElement.prototype, 'src', {
      configurable: true,
      enumerable: true,
      get,
      set(value) {
        set.call(this, ordinary(value))
      },
    })
    const { setAttribute } = Element.prototype
    Element.prototype.setAttribute = function (name, value) {
      setAttribute.call(this, name, /^(src|href)$/i.test(name) ? ordinary(value) : value)
    }
    // Elements that the parser made never pass the two above.
    new MutationObserver(changes => {
      for (const { addedNodes } of changes) {
        for (const node of addedNodes) {
          for (const image of node.querySelectorAll?.('img[src]') ?? []) repair(image)
          if (node.matches?.('img[src]')) repair(node)
        }
      }
    }).observe(document, { childList: true, subtree: true })
    const repair = image => {
      const source = image.getAttribute('src')
      if (ordinary(source) !== source) image.src = source
    }
  }

  // What a computer without system dialogs asks in the page itself.
  const tasks = {
    async copy(text) {
      try {
        await navigator.clipboard.writeText(text)
      } catch {
        const field = document.body.appendChild(document.createElement('textarea'))
        field.value = text
        field.select()
        document.execCommand('copy')
        field.remove()
      }
      return true
    },
    /** A browser opens a second page only right after a press; later it takes one more. */
    open: async address =>
      openPage(address) ||
      dialog('Abrir link', true, (box, close) => {
        box.append(element('p', { textContent: address, style: 'overflow-wrap:anywhere' }))
        return [button('Abrir', () => close(openPage(address) || true)), button('Cancelar', () => close(true))]
      }),
    ask: ({ title, message, detail, buttons, enter = 0, cancel }) =>
      dialog(title, cancel ?? 0, (box, close) => {
        box.append(element('p', { textContent: message, style: 'font-weight:600' }))
        if (detail)
          box.append(element('p', { textContent: detail, style: 'white-space:pre-wrap;overflow-wrap:anywhere' }))
        return buttons.map((label, index) =>
          Object.assign(
            button(label, () => close(index)),
            { autofocus: index === enter },
          ),
        )
      }),
    files: ({ title, filters, several }) =>
      dialog(title, [], (box, close) => {
        const extensions = filters.flatMap(filter => filter.extensions).filter(one => one !== '*')
        const field = element('input', {
          type: 'file',
          multiple: !!several,
          accept: extensions.map(one => `.${one}`).join(),
        })
        box.append(field)
        const open = async () => close(await Promise.all([...field.files].map(read)))
        return [button('Abrir', open), button('Cancelar', () => close([]))]
      }),
    path: ({ title, path }) =>
      dialog(title, null, (box, close) => {
        const field = element('input', {
          type: 'text',
          value: path ?? '',
          style: 'width:100%;font:inherit;padding:8px',
        })
        box.append(field)
        return [button('OK', () => close(field.value.trim() || null)), button('Cancelar', () => close(null))]
      }),
  }

  function openPage(address) {
    const page = open(address, '_blank')
    if (page) page.opener = null
    return page !== null
  }

  function dialog(title, cancelled, fill) {
    return new Promise(resolve => {
      const box = element('dialog', {
        style:
          'margin:auto;width:min(520px,90vw);border:0;border-radius:12px;padding:24px;box-shadow:0 8px 40px #0006;' +
          'background:var(--panel,#fff);color:var(--text,#111);font:16px/1.4 var(--font,system-ui)',
      })
      const close = value => {
        // Only then the focus goes back to where it was.
        box.close()
        box.remove()
        resolve(value)
      }
      box.setAttribute('aria-label', title)
      box.append(element('h2', { textContent: title, style: 'margin:0 0 12px;font-size:18px' }))
      const buttons = fill(box, close)
      const first = buttons.find(({ autofocus }) => autofocus) ?? buttons[0]
      first.style.cssText += ';border-radius:6px;background:var(--action,#075bff);color:var(--on-action,#fff)'
      const row = element('div', { style: 'display:flex;gap:8px;justify-content:flex-end;margin-top:20px' })
      row.append(...buttons)
      box.append(row)
      box.addEventListener('cancel', () => close(cancelled))
      document.body.append(box)
      box.showModal()
    })
  }

  function button(label, onclick) {
    return element('button', {
      type: 'button',
      textContent: label,
      onclick,
      style: 'font:inherit;min-height:44px;padding:0 18px',
    })
  }

  function element(name, { style, ...properties }) {
    const made = Object.assign(document.createElement(name), properties)
    if (style) made.style.cssText = style
    return made
  }

  function read(file) {
    return new Promise((resolve, reject) => {
      const reader = new FileReader()
      reader.onload = () => resolve({ name: file.name, data: reader.result.split(',')[1] ?? '' })
      reader.onerror = () => reject(reader.error)
      reader.readAsDataURL(file)
    })
  }
}
