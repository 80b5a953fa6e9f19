import type { Page } from 'playwright-core'

export type Kind = 'text' | 'figure' | 'date' | 'time' | 'choice' | 'tick' | 'record' | 'search' | 'pin' | 'other'

/** One field as somebody sees it. */
export type Field = {
  /** Where it stands and what it is called. */
  id: string
  /** What is written beside it; the second one of that name is "Nome 2". */
  label: string
  kind: Kind
  /** The browser's name of it, such as "month", or how it takes figures. */
  form: string
  value: string
  /** How many letters it takes. */
  room: number
  /** Which one it is there. */
  at: number
}

export type Sight = {
  /** Where it is: the screen's address and the dialog in front. */
  place: string
  /** How many dialogs lie over each other. */
  depth: number
  fields: Field[]
  /** How many parts the record has, and which one is open. */
  parts: number
  part: number
  /** The field that the next key is for, or in words what else has the focus. */
  focus: string
  /** All that can be read there, and in its fields. */
  text: string
  /** What is refused or told. */
  told: string[]
}

/** What stands on the screen, or in the dialog that lies over it, once nothing moves there any more. */
export async function look(page: Page): Promise<Sight> {
  await page.evaluate(settled)
  return page.evaluate(read)
}

/** The page's own clock says how long it is still: a slow one is given longer. */
const settled = () =>
  new Promise<void>(done => {
    const screen = document.getElementById('root')!
    const limit = performance.now() + 5000
    let timer = 0
    const wait = () => {
      clearTimeout(timer)
      if (performance.now() > limit) end()
      else timer = window.setTimeout(end, 350)
    }
    const changes = new MutationObserver(wait)
    const end = () => {
      changes.disconnect()
      done()
    }
    changes.observe(screen, { subtree: true, childList: true, attributes: true, characterData: true })
    wait()
  })

function read(): Sight {
  const isSeen = (element: Element) => element.checkVisibility({ visibilityProperty: true, opacityProperty: true })
  const words = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim()
  const dialogs = [...document.querySelectorAll('dialog[open], [role="dialog"]')].filter(isSeen)
  const dialog = dialogs.at(-1)
  const place = dialog ?? document.querySelector('main') ?? document.body
  const where = `${location.hash} ${words(dialog?.getAttribute('aria-label'))}`.trim()
  const parts = [...place.querySelectorAll('.sections > details, .editor-tabs > [role="tab"]')]
  const part = parts.findIndex(part => part.matches('[open], [aria-selected="true"]'))
  const known = new Map<string, number>()

  function labelOf(field: HTMLInputElement): string {
    const label = field.labels?.[0]?.cloneNode(true) as HTMLElement | undefined
    for (const inner of label?.querySelectorAll('small, input, select, textarea, button, .popup') ?? []) inner.remove()
    const text = words(field.getAttribute('aria-label')) || words(label?.textContent) || field.placeholder || field.name
    const times = (known.get(text) ?? 0) + 1
    known.set(text, times)
    return times > 1 ? `${text} ${times}` : text
  }

  function kindOf({ type, role, inputMode, enterKeyHint, readOnly, placeholder }: HTMLInputElement): Kind {
    if (readOnly) return 'other'
    if (role === 'combobox') return 'record'
    if (enterKeyHint === 'search') return 'search'
    if (type === 'checkbox' || type === 'radio') return 'tick'
    if (type === 'select-one') return 'choice'
    if (type === 'date' || type === 'month' || type === 'datetime-local') return 'date'
    if (type === 'time' || placeholder === '00:00') return 'time'
    if (type === 'password') return 'pin'
    if (inputMode === 'decimal' || type === 'number') return 'figure'
    return /^(text|textarea|email|tel|url)$/.test(type) ? 'text' : 'other'
  }

  const fields = [...place.querySelectorAll<HTMLInputElement>('input:not([type="hidden"]), select, textarea')]
    .filter(field => isSeen(field) && !field.matches(':disabled'))
    .map((field, at) => {
      const label = labelOf(field)
      // The same again when its part is drawn anew.
      const id = `${where} ${part} ${label}`.replace(/["\\]/g, '')
      field.dataset.hand = id
      // What is read there only fills in other fields, and a car fits its owner alone.
      const kind = /cadastro automático|de exemplo|impresso|^Veículo/.test(label) ? 'other' : kindOf(field)
      const value = kind === 'tick' ? String(field.checked) : field.value
      const room = field.maxLength > 0 ? field.maxLength : 1000
      const form = /,\d\d$/.test(value || field.placeholder) ? 'money' : field.inputMode || field.type
      return { id, label, kind, form, value, room, at }
    })
  const active = document.activeElement as HTMLElement | null
  const told = [...document.querySelectorAll('[role="alert"], .toast, [aria-live] > *')].filter(isSeen)
  const text = words([place.textContent, ...fields.map(({ value }) => value)].join(' '))
  return {
    text,
    place: where,
    depth: dialogs.length,
    fields,
    parts: parts.length,
    part,
    focus: active?.dataset.hand ?? words(active?.getAttribute('aria-label') ?? active?.textContent).slice(0, 60),
    told: [...new Set(told.map(element => words(element.textContent)).filter(Boolean))],
  }
}
