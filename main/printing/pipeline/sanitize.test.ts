/*
 * Feeds small documents to `sanitizePrintableHtml` and checks what is left of them and where the
 * policy lands.
 */
import { expect, test } from 'vitest'
import { sanitizePrintableHtml } from './sanitize'

// Removed attributes leave their blanks behind, hence the three spaces in one result. The quoted
// ">" must not end its tag early, and "on-line = 3" outside a tag must survive.
test.each([
  ['<p>oi<script>alert(1)</script></p>', '<p>oi</p>'],
  ['<IFRAME src="x"></IFRAME><object data=x>a</object><embed src=x>b', 'b'],
  ['<b onclick="x()" onmouseover=y() class="a">c</b>', '<b   class="a">c</b>'],
  ['<img/onerror=x() title=">" onload=y()>Venda on-line = 3', '<img/ title=">" >Venda on-line = 3'],
  ['<a href=" javascript:x()">d</a>', '<a href="#">d</a>'],
  ['<i style="background:url(javascript:x)">e</i>', '<i style="background:none">e</i>'],
  ['<base href="http://x"><meta http-equiv="refresh" content="0">f', 'f'],
])('%s can only be looked at', (html, left) => {
  const page = sanitizePrintableHtml(html)
  expect(page).toContain(`<body>${left}</body>`)
  expect(page).toMatch(/<head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy"/)
})

test('a whole page keeps its head, behind the policy', () => {
  expect(sanitizePrintableHtml('<html><head><title>x</title></head><body>y</body></html>')).toMatch(
    /<head><meta http-equiv="Content-Security-Policy" [^>]+><title>x/,
  )
})
