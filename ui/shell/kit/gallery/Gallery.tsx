/*
 * Puts all the sample sheets on one page, with a bar of links to them and a switch between light
 * and dark. One table of titles feeds both the links and the sheet headers, and its keys are the
 * section ids the links jump to. Toasts and the tooltip are mounted once, beside the sheets.
 */
import { type ReactNode, useState } from 'react'
import { Switch } from '../choices/Switch'
import { QuickLabelTooltip } from '../notices/QuickLabelTooltip'
import { Toasts } from '../notices/Toasts'
import { Choices } from './Choices'
import { Fields } from './Fields'
import { Layers } from './Layers'
import { Lists } from './Lists'
import { Pages } from './Pages'
import { Record } from './Record'
import { Tokens } from './Tokens'

/**
 * A key added here gets a link at once, but its section has to be added below by hand. The
 * constant assertion keeps each entry a pair and the keys exact, so a sheet with an unknown id
 * does not compile.
 */
const sheets = {
  fields: ['Buttons and fields', 'The filled button is the next step: one per screen. Focus is always the same ring.'],
  choices: ['Choices', 'Whatever is chosen carries the same tint of the company’s colour.'],
  lists: ['Lists', ''],
  layers: ['Notices and layers', 'Behind a dialog the screen pales and a line parts them; no shadows.'],
  pages: ['Figures, settings and the corner', 'The next step of a whole screen fills its lower right corner.'],
  record: ['One record', 'Its parts fold, each with its key. A bar marks what is not saved yet.'],
  tokens: ['Tokens', 'Light, dark and every company’s own colours by the same names.'],
} as const

/** Every component in all its states, to look at and to try. */
export function Gallery() {
  const [dark, setDark] = useState(false)
  // Set while rendering, before the children render, so a child reading the root element finds the
  // scheme just chosen; an effect would come after them.
  document.documentElement.dataset.pdvColorScheme = dark ? 'dark' : 'light'
  return (
    <div className="sheets">
      <nav>
        <div className="tabs">
          {Object.entries(sheets).map(([id, [title]]) => (
            <a key={id} href={`#${id}`}>
              {title}
            </a>
          ))}
        </div>
        <Switch checked={dark} onChange={setDark}>
          Dark
        </Switch>
      </nav>
      <Sheet id="fields">
        <Fields />
      </Sheet>
      <Sheet id="choices">
        <Choices />
      </Sheet>
      <section id="lists" className="sheet frame">
        <Lists />
      </section>
      <Sheet id="layers">
        <Layers />
      </Sheet>
      <Sheet id="pages">
        <Pages />
      </Sheet>
      <Sheet id="record">
        <Record />
      </Sheet>
      <Sheet id="tokens">
        <Tokens />
      </Sheet>
      <Toasts />
      <QuickLabelTooltip />
    </div>
  )
}

/**
 * Lists do without this wrapper: their section has a class of its own and no header.
 */
function Sheet({ id, children }: { id: keyof typeof sheets; children: ReactNode }) {
  const [title, about] = sheets[id]
  return (
    <section id={id} className="sheet">
      <header>
        <h2>{title}</h2>
        <p className="quiet">{about}</p>
      </header>
      {children}
    </section>
  )
}
