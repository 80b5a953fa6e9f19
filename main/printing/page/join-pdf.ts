/*
 * Several PDF files of the hidden browser as one. For every page it looks at all of its document again: ten thousand
 * pages take half a minute as ten documents, and as a single one longer than anybody waits.
 */

const headOf = (pdf: Buffer, from: number, to: number) => pdf.toString('latin1', from, to)

/** Where each numbered object of a file begins, by the table at its end; the last entry is the table itself. */
function placesIn(pdf: Buffer): { starts: number[]; size: number; root: number } {
  const tail = headOf(pdf, pdf.length - 200, pdf.length)
  const table = Number(/startxref\s+(\d+)/.exec(tail)?.[1])
  const entries = headOf(pdf, table, pdf.length).matchAll(/^(\d{10}) \d{5} n/gm)
  const [size, root] = [/\/Size (\d+)/, /\/Root (\d+) 0 R/].map(entry => Number(entry.exec(tail)?.[1])) as [
    number,
    number,
  ]
  if (!table || !size || !root) throw new Error('O navegador não entregou um documento PDF completo.')
  return { starts: [...Array.from(entries, ([, start]) => Number(start)), table].sort((a, b) => a - b), size, root }
}

/** It takes turns: a batch of labels may have ten thousand pages. */
export function* joinPdfs(files: readonly Uint8Array[]): Generator<void, Uint8Array> {
  const first = files[0]
  if (files.length === 1 && first) return first
  const pieces: Buffer[] = []
  const places: number[] = []
  let length = 0
  const put = (piece: Buffer) => {
    pieces.push(piece)
    length += piece.length
  }
  put(Buffer.from('%PDF-1.4\n%\xd3\xeb\xe9\xe1\n', 'latin1'))
  const [catalog, allPages] = [1, 2]
  const trees: { root: number; count: number }[] = []
  let taken = allPages
  for (const file of files) {
    const pdf = Buffer.from(file.buffer, file.byteOffset, file.length)
    const { starts, size, root } = placesIn(pdf)
    const renumbered = (text: string) =>
      text.replace(/\b(\d+) 0 (R|obj)\b/g, (_, number, kind) => `${Number(number) + taken} 0 ${kind}`)
    let tree = 0
    for (const [at, start] of starts.slice(0, -1).entries()) {
      const end = starts[at + 1]!
      const stream = pdf.subarray(start, end).indexOf('stream')
      const headEnd = stream < 0 ? end : start + stream
      let head = renumbered(headOf(pdf, start, headEnd))
      const number = Number.parseInt(head, 10)
      if (number === root + taken) tree = Number(/\/Pages (\d+) 0 R/.exec(head)?.[1])
      if (/\/Type \/Pages\b/.test(head) && !/\/Parent\b/.test(head)) {
        trees.push({ root: number, count: Number(/\/Count (\d+)/.exec(head)?.[1]) })
        head = head.replace('/Type /Pages', `/Type /Pages\n/Parent ${allPages} 0 R`)
      }
      places[number] = length
      put(Buffer.from(head, 'latin1'))
      put(pdf.subarray(headEnd, end))
      yield
    }
    if (trees.at(-1)?.root !== tree) throw new Error('O navegador não entregou um documento PDF completo.')
    taken += size
  }
  places[catalog] = length
  put(Buffer.from(`${catalog} 0 obj\n<</Type /Catalog\n/Pages ${allPages} 0 R>>\nendobj\n`))
  places[allPages] = length
  const kids = trees.map(({ root }) => `${root} 0 R`).join(' ')
  const count = trees.reduce((sum, part) => sum + part.count, 0)
  put(Buffer.from(`${allPages} 0 obj\n<</Type /Pages\n/Count ${count}\n/Kids [${kids}]>>\nendobj\n`))
  const table = length
  yield
  const entries = Array.from({ length: taken + 1 }, (_, number) =>
    places[number] === undefined ? '0000000000 65535 f \n' : `${String(places[number]).padStart(10, '0')} 00000 n \n`,
  )
  const trailer = `trailer\n<</Size ${taken + 1}\n/Root ${catalog} 0 R>>\nstartxref\n${table}\n%%EOF\n`
  put(Buffer.from(`xref\n0 ${taken + 1}\n${entries.join('')}${trailer}`))
  yield
  return Buffer.concat(pieces, length)
}
