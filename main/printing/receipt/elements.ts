import { escapeHtml } from '../../../common/text'
import { classes } from './markup'

/* The few shapes that a receipt is made of. Contents are markup already; `text` guards what people typed. */

type Content = string | false | null | undefined

export const text = escapeHtml

const filled = (contents: readonly Content[]) => contents.filter(Boolean).join('')

const element =
  (name: string) =>
  (className: string, ...contents: Content[]): string =>
    `<${name} class="${className}">${filled(contents)}</${name}>`

export const div = element('div')
export const span = element('span')
export const strong = element('strong')
export const section = element('section')

/** The same, but nothing at all where there is nothing to say. */
export const divIf = (className: string, ...contents: Content[]): string =>
  filled(contents) && div(className, ...contents)

/** A label with its colon. Where the receipt becomes plain text, the colon is the converter's business. */
export const thermalTextLabel = (label: unknown, separator = ':'): string =>
  `${text(label)}<span class="${classes.textSeparator}" aria-hidden="true">${separator} </span>`

/** Label at the left, figure at the right. */
export const pair = (className: string, label: string, value: string): string =>
  `<div class="${className}"><span>${thermalTextLabel(label)}</span><b>${text(value)}</b></div>`

export const titled = (title: string, count = ''): string =>
  div(classes.sectionTitle, `<span>${text(title)}</span>`, count && `<small>${text(count)}</small>`)

export const cell = (label: string, value: string, time = ''): string =>
  div(
    classes.saleCell,
    span(classes.saleLabel, text(label)),
    strong(classes.saleValue, text(value)),
    time && span(classes.saleTime, text(time)),
  )
