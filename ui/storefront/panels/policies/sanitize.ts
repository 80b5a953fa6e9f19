/*
 * Parses the HTML and writes it out anew from its nodes, so no attribute is ever copied. A tag in
 * none of the sets goes but leaves its content: `<div><p>a</p></div>` becomes `<p>a</p>`.
 */
import { escapeHtml } from '../../../../common/text'

const dropped = new Set(['script', 'style', 'iframe', 'svg', 'math', 'form', 'object', 'embed', 'template'])
const kept = new Set([
  ...['h2', 'h3', 'h4', 'p', 'br', 'strong', 'b', 'em', 'i', 'u', 'ul', 'ol', 'li', 'blockquote', 'hr'],
])
const single = new Set(['br', 'hr'])

function cleaned(node: Node): string {
  if (node.nodeType === Node.TEXT_NODE) return escapeHtml(node.textContent)
  if (node.nodeType !== Node.ELEMENT_NODE) return ''
  const name = node.nodeName.toLowerCase()
  // Checked before the children are visited, so the text inside goes as well, unlike that of an
  // unknown tag.
  if (dropped.has(name)) return ''
  if (single.has(name)) return `<${name}>`
  const content = [...node.childNodes].map(cleaned).join('')
  return kept.has(name) ? `<${name}>${content}</${name}>` : content
}

/** Only headings, paragraphs and lists are left of a text, without any of their attributes. */
export function sanitizePolicyHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  return [...body.childNodes].map(cleaned).join('')
}
