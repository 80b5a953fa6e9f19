// Runs in a laid-out page without scripts of its own and answers with its rows as text. The caller adds the call.
// biome-ignore-all lint/correctness/noUnusedVariables: called by the line that the caller adds

/** names: the receipt's class names. */
function readRows(names) {
  const { body } = document
  // Null and undefined become an empty string, so optional parts of a page can be read without
  // checking for them first.
  const clean = value =>
    String(value ?? '')
      .replace(/[\u00a0\u202f]/g, ' ')
      .replace(/\s+/g, ' ')
      .trim()
  // biome-ignore lint/performance/useDomNodeTextContent: only what is shown, with the breaks between its lines
  const textOf = node => clean(node?.innerText || node?.textContent)
  const one = (selector, within = document) => within.querySelector(selector)
  const all = (selector, within = document) => [...within.querySelectorAll(selector)]
  const css = name => `.${names[name]}`

  const rows = []
  // Empty text leaves no row, so a missing part takes no line on paper.
  const add = (value, style = {}) => {
    const text = clean(value)
    if (text) rows.push({ text, ...style })
  }
  const centred = { align: 'center' }
  const strong = { align: 'center', bold: true }
  // Writes a row's first and last child as label and value, or its whole text where it has fewer
  // than two or one of them is empty. hardenRows puts its separator inside the first child, so a
  // closing colon, equals sign or dash is cut there: "TOTAL:" gives "TOTAL".
  const addPair = (node, style = {}) => {
    if (!node) return
    const parts = [...node.children].filter(child => !child.classList.contains(names.textSeparator))
    const [first, last] = [parts[0], parts.at(-1)]
    if (first !== last && textOf(first) && textOf(last))
      rows.push({ left: textOf(first).replace(/\s*[:=-]\s*$/, ''), right: textOf(last), ...style })
    else add(textOf(node), style)
  }
  const pairOf = (left, right, style) => {
    if (left || right) rows.push({ left, right, ...style })
  }
  // Two dividers in a row become one, so sections can ask for theirs without knowing what was
  // written before.
  const divider = () => rows.at(-1)?.divider || rows.push({ divider: true })
  // The soft divider stands between items, not before the first.
  const eachItem = (items, write) => {
    for (const [at, item] of items.entries()) {
      if (at) rows.push({ softDivider: true })
      write(item)
    }
  }

  function receipt() {
    // Economy mode gives up the double letters and the divider under the grand total.
    const economy = body.dataset.receiptEconomy === '1'
    const double = !economy
    add(textOf(one(css('company'))), { ...strong, double })
    add(textOf(one(css('legal'))), strong)
    // One combined selector answers in the page's order, not in the order of its parts.
    for (const line of all(`${css('companyDetails')}>div,${css('companyRegister')},${css('customHeader')}`))
      add(textOf(line), centred)
    divider()
    add(textOf(one(css('testBadge'))), strong)
    for (const cell of all(`${css('saleCard')} ${css('saleCell')}`)) {
      const value = [css('saleValue'), css('saleTime')].map(part => textOf(one(part, cell))).filter(Boolean)
      pairOf(textOf(one(css('saleLabel'), cell)), value.join(' '), { bold: true })
    }
    if (one(css('customerCard'))) {
      add('CLIENTE', { heading: true })
      add(textOf(one(css('customerName'))), { bold: true })
      for (const line of all(css('customerDocument'))) add(textOf(line))
    }
    // Sections share one class and are told apart by the wording of their titles; a changed title
    // would drop its rows without an error.
    const titled = wanted => all(css('section')).find(section => wanted.test(textOf(one(css('sectionTitle'), section))))
    const items = titled(/itens da venda/i)
    if (items) {
      // The small text in the title is the count: "3 itens" gives "ITENS DA VENDA - 3 itens", and
      // without it the dash goes too.
      const count = textOf(one(`${css('sectionTitle')} small`, items))
      add(`ITENS DA VENDA${count && ` - ${count}`}`, { heading: true })
      eachItem(all(css('item'), items), item => {
        add(textOf(one(css('itemName'), item)), { bold: true })
        add(textOf(one(css('itemCode'), item)))
        // hardenRows can end the formula with an equals sign, which is needless before a column of
        // its own: "2 x 5,00 =" gives "2 x 5,00".
        pairOf(
          textOf(one(css('itemFormula'), item)).replace(/\s*=\s*$/, ''),
          textOf(one(`${css('itemValueRow')} strong`, item)),
        )
        add(textOf(one(css('itemSaving'), item)))
      })
    }
    for (const row of all(`${css('summary')}>${css('summaryRow')}`)) addPair(row)
    const payments = titled(/^pagamento/i)
    if (payments) {
      add('PAGAMENTO', { heading: true })
      for (const row of all(css('pay'), payments)) addPair(row)
    }
    const grand = one(`${css('receiptTotal')} ${css('grand')}`)
    if (grand) {
      divider()
      addPair(grand, { bold: true, double })
      if (!economy) divider()
    }
    const credit = one(css('credit'))
    if (credit) {
      add(textOf(one(css('creditTitle'), credit)), { heading: true })
      for (const row of all(css('detailRow'), credit)) addPair(row)
    }
    addPair(one(css('meta')))
    add(textOf(one(css('operator'))))
    add(textOf(one(css('tax'))))
    // Without such a section, title is undefined, which ends as empty text that add drops, and the
    // loop has no lines.
    const [title, ...lines] = titled(/^devolução/i)?.children ?? []
    add(textOf(title), { heading: true })
    for (const line of lines) add(textOf(line))
    add(textOf(one(css('fiscalHeading'))), strong)
    add(textOf(one(css('nonFiscal'))), strong)
    const fiscal = one(css('fiscal'))
    if (fiscal) {
      add(textOf(one(css('fiscalTitle'), fiscal)), strong)
      add(textOf(one(css('fiscalStatus'), fiscal)), strong)
      add(textOf(one(css('fiscalMeta'), fiscal)), centred)
      add(textOf(one(`${css('accessKey')} span`, fiscal)), strong)
      add(textOf(one(`${css('accessKey')} code`, fiscal)), centred)
      add(textOf(one(`${css('consultation')} span`, fiscal)), centred)
      add(textOf(one(`${css('consultation')} code`, fiscal)), centred)
    }
    add(textOf(one(css('policy'))), strong)
    divider()
    add(textOf(one(css('footer'))), strong)
  }

  // Reads a conference page into the same kind of rows; its classes are fixed words here and do
  // not come from names.
  function conference() {
    add(textOf(one('.company')), { ...strong, double: true })
    divider()
    const head = one('.doc-head')
    if (head) rows.push({ left: textOf(one('b', head)), right: textOf(one('span', head)), bold: true })
    add(textOf(one('.non-fiscal')), strong)
    for (const row of all('.meta>div')) addPair(row)
    const items = all('.items>.item')
    if (items.length) add(`ITENS - ${items.length}`, { heading: true })
    eachItem(items, item => {
      // The first small text is the formula beside the price; later ones are notes under it.
      const [formula, ...notes] = all('small', item)
      add(textOf(one('b', item)), { bold: true })
      pairOf(textOf(formula), textOf(one('strong', item)))
      for (const note of notes) add(textOf(note), { bold: true })
    })
    const partials = all('.partials>div')
    if (partials.length) add('PAGAMENTOS JA RECEBIDOS', { heading: true })
    for (const partial of partials) {
      add(textOf(one('b', partial)), { bold: true })
      pairOf(textOf(one('small', partial)), textOf(one('strong', partial)))
    }
    const totals = all('.totals>div')
    if (totals.length) divider()
    for (const row of totals) addPair(row, { bold: true, double: row.classList.contains('grand') })
    if (totals.length) divider()
    for (const line of all('.footer>div')) add(textOf(line), strong)
  }

  // Walks the children in page order and goes down into each SECTION, closing it with a divider. A
  // child that no branch knows leaves no row, so new markup needs a branch here. The class grand
  // is tested before row, so an element with both is written large.
  function report(part = body) {
    for (const child of part.children) {
      const is = name => child.classList.contains(name)
      if (child.tagName === 'SECTION') {
        report(child)
        divider()
      } else if (child.tagName === 'H1') add(textOf(child), { ...strong, double: true })
      else if (child.tagName === 'H2') {
        divider()
        add(textOf(child), { heading: true })
      } else if (is('grand')) addPair(child, { bold: true, double: true })
      else if (is('row')) addPair(child, is('strong') ? { bold: true } : {})
      else if (is('center')) add(textOf(child), centred)
      else if (is('line')) divider()
    }
  }

  // Presence of the attribute decides, even with an empty value. With none of the three the answer
  // is an empty list, which lets the caller fall back on the visible text.
  if ('thermalReceipt' in body.dataset) receipt()
  else if ('thermalConference' in body.dataset) conference()
  else if ('thermalReport' in body.dataset) report()
  return rows
}

/** Labels and values that stand at the two ends of a row stay apart when a driver reads them as one text. */
function hardenRows(separator) {
  const blanks = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (blanks.nextNode()) {
    const { currentNode: node } = blanks
    const plain = node.data.replace(/[\u00a0\u202f]/g, ' ')
    if (plain !== node.data) node.data = plain
  }
  const rows =
    '.item-value-row,.pay,.summary-row,.detail-row,.grand,.receipt-meta,.row,.payment,.amounts>div,.totals>div'
  for (const row of document.querySelectorAll(rows)) {
    const { firstElementChild: first, lastElementChild: last } = row
    if (!first || !last || first === last) continue
    // A second run finds the separator of the first and adds no other.
    if (!first.querySelector(`.${separator}`)) {
      const span = document.createElement('span')
      span.className = separator
      span.setAttribute('aria-hidden', 'true')
      const is = name => row.classList.contains(name)
      span.textContent = is('item-value-row') ? ' = ' : is('receipt-meta') ? ' - ' : ': '
      // Before a direct line break the separator stays on the label's first line; with no break,
      // insertBefore gets null and appends it.
      first.insertBefore(span, first.querySelector(':scope > br'))
    }
    row.style.columnGap = '9px'
    first.style.paddingRight = '3px'
    Object.assign(last.style, { marginLeft: '3px', whiteSpace: 'nowrap', fontVariantNumeric: 'tabular-nums' })
  }
  document.body.dataset.thermalRowsHardened = '2.0.71'
}

/** Leaves nothing of the page but its text, in columns. */
function showTextOnly(text, columns) {
  // The page's own styles must go, as rules marked important could override the inline ones set
  // below.
  for (const style of document.querySelectorAll('style, link[rel="stylesheet"]')) style.remove()
  const { body } = document
  const block = document.createElement('pre')
  block.dataset.thermalStructuredFallback = '2.0.158'
  // Set as textContent, an angle bracket in a product's name is shown and not read as markup.
  block.textContent = text
  const width = {
    width: `${columns}ch`,
    maxWidth: '100%',
    margin: '0',
    padding: '0',
    color: '#000',
    background: '#fff',
  }
  // The unit ch is measured in the element's own font, so block and body get the same letters;
  // otherwise 48ch could be two different widths.
  const letters = { font: '600 9px/1.18 "Courier New", Consolas, monospace' }
  // The pre setting keeps the blanks that form the columns and wraps no line; what is too wide is
  // clipped.
  Object.assign(block.style, width, letters, { whiteSpace: 'pre', overflow: 'hidden' })
  Object.assign(body.style, width, letters)
  body.replaceChildren(block)
  body.dataset.thermalTextCompatible = '2.0.158'
}
