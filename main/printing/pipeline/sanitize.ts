const policy =
  "default-src 'none'; script-src 'none'; connect-src 'none'; frame-src 'none'; object-src 'none'; style-src 'unsafe-inline'; img-src data: blob: file: https: http:; font-src data:; base-uri 'none'; form-action 'none'"

/** Only there are words attributes: "Promoção on-line = 5" is what somebody sells. */
const tag = /<[a-z](?:"[^"]*"|'[^']*'|[^"'>])*>/gi
const handler = /(?<=["'\s/])on[\w-]+\s*=\s*("[^"]*"|'[^']*'|[^\s>]+)/gi

const embedded = 'script|iframe|object|embed|applet'

/** A document of whatever origin as a page that can only be looked at: nothing in it runs, loads a frame or is sent. */
export function sanitizePrintableHtml(html: string): string {
  const clean = html
    .replace(new RegExp(`<(${embedded})\\b[\\s\\S]*?</\\1\\s*>`, 'gi'), '')
    .replace(new RegExp(`</?(?:${embedded})\\b[^>]*>`, 'gi'), '')
    .replace(/<meta\b[^>]*http-equiv\s*=\s*["']?refresh[^>]*>/gi, '')
    .replace(/<base\b[^>]*>/gi, '')
    .replace(tag, found => found.replace(handler, ''))
    .replace(/((?:xlink:)?(?:href|src)\s*=\s*)(["'])\s*javascript:[^"']*\2/gi, '$1$2#$2')
    .replace(/url\(\s*["']?\s*javascript:[^)]*\)/gi, 'none')
  const meta = `<meta http-equiv="Content-Security-Policy" content="${policy}">`
  if (/<head[^>]*>/i.test(clean)) return clean.replace(/<head[^>]*>/i, found => found + meta)
  if (/<html[^>]*>/i.test(clean)) return clean.replace(/<html[^>]*>/i, found => `${found}<head>${meta}</head>`)
  return `<!doctype html><html><head><meta charset="utf-8">${meta}</head><body>${clean}</body></html>`
}
