import { readFileSync } from 'node:fs'
import type { Shop } from '../../../tests/shop'

const plain = (html: string): string =>
  html
    .replace(/<style>.*?<\/style>/gs, '')
    .replace(/<[^>]*>/g, ' ')
    .replaceAll('&emsp;', ' ')
    .replace(/\s+/g, ' ')
    .trim()

/** What stands on each credit document that becomes a file, oldest first. Without a printer every paper does. */
export function papersOf(shop: Shop): string[] {
  const papers: string[] = []
  shop.desktop.paper.pdf = ({ address }) => {
    const html = readFileSync(new URL(address), 'utf8')
    // The sale's own receipt comes out behind the till.
    if (!html.includes('data-thermal-receipt')) papers.push(plain(html))
    return Buffer.from('%PDF-1.4\n%%EOF\n')
  }
  return papers
}

/** What somebody would find written in the conversation that opened last, and whose it is. */
export function conversation(shop: Shop): { phone: string; lines: string[] } {
  const address = new URL(shop.desktop.opened.at(-1) ?? 'https://wa.me/')
  const text = address.searchParams.get('text') ?? ''
  return { phone: address.pathname.slice(1), lines: text.replaceAll('\u00a0', ' ').split('\n') }
}
