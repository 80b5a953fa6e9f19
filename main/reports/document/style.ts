/** Ink and lines: whatever a printer does with grey, it stays readable. */
export const style = `* { box-sizing: border-box }
/* Nobody sees it there, and laying out thousands of rows while they are read takes far longer than printing them. */
@media screen { body { display: none } }
/* A line at the very edge of the page's area is lost to rounding. */
body { margin: 0; padding: 0 1px; color: #111; font: 10px/1.4 Arial, Helvetica, sans-serif }
p { margin: 0 }
small, .quiet { color: #555 }
header, footer { display: flex; justify-content: space-between; gap: 24px }
header { align-items: end; padding-bottom: 10px; border-bottom: 2px solid #111 }
header > p { text-align: right }
h1 { margin: 2px 0; font-size: 20px; line-height: 1.2 }
h2 { margin: 20px 0 6px; font-size: 13px; break-after: avoid }
h2 + .quiet { margin-bottom: 6px; break-after: avoid }
.filters { padding: 8px 0; border-bottom: 1px solid #bbb }
.filters span { display: inline-block; margin-right: 20px }
dl { display: grid; grid-template-columns: repeat(3, 1fr); gap: 0 24px; margin: 12px 0 0 }
dl div { display: flex; justify-content: space-between; gap: 12px; padding: 5px 0; border-bottom: 1px solid #ddd; break-inside: avoid }
dt { color: #444 }
dd { margin: 0; font-size: 12px; font-weight: 700; text-align: right }
dd small { display: block; font-size: 9px; font-weight: 400 }
table { width: 100%; border-collapse: collapse }
thead { display: table-header-group }
tr { break-inside: avoid }
th { color: #444; border-bottom: 1px solid #111; vertical-align: bottom }
th, td { padding: 4px 6px; text-align: left }
td { border-bottom: 1px solid #ddd; vertical-align: top; overflow-wrap: anywhere }
.d { overflow-wrap: normal }
tbody tr:nth-child(even) { background: #f6f6f6 }
.n { text-align: right; font-variant-numeric: tabular-nums }
td.n { white-space: nowrap }
.dense { font-size: 7.5px }
.dense :is(th, td) { padding: 3px }
table + .quiet { margin-top: 6px }
.insights { display: grid; grid-template-columns: 1fr 1fr; gap: 12px 24px }
.insights p { padding-top: 6px; border-top: 1px solid #bbb; break-inside: avoid }
footer { margin-top: 20px; padding-top: 6px; color: #555; border-top: 1px solid #bbb }`
