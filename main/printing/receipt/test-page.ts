import { formatBusinessDateTime, now } from '../../frame/clock'
import { thermalLayoutConfig } from '../layout/layout'
import { pageLook } from '../layout/styles'
import { paperSettings } from '../settings'
import { div, text } from './elements'
import { documentLine, receiptPage, shopHeader } from './frame'
import { itemList } from './goods'
import { bodyMarkers, classes as c } from './markup'
import { totalBox } from './receipt'

const testCss = `<style>
.test-rule { font: 700 9px monospace; text-align: center; white-space: nowrap; overflow: hidden }
.test-ink { height: 2mm; margin: 2mm 0; background: #000 }
</style>`

/** A page that shows width, blackness and the cut, and that nobody can take for a sale. */
export function printerTestHtml(): string {
  const settings = paperSettings()
  const layout = thermalLayoutConfig(settings)
  const { document, name } = settings.company
  const paper = layout.isSheet ? `Papel ${layout.paperMode.toUpperCase()}` : `Bobina ${layout.paperWidth} mm`
  const rule = div('test-rule', '-'.repeat(48))
  const item = {
    name: 'Produto com nome comprido',
    code: '',
    quantity: 1,
    unit: 'UN',
    unitPrice: 10,
    total: 10,
    discount: 0,
  }
  const body = [
    testCss,
    shopHeader(
      { company: { ...settings.company, name: name || 'QuorvoOnline' } },
      { details: [document ? documentLine(document) : 'Configuração da impressora'] },
    ),
    div('test-ink'),
    rule,
    div(c.testBadge, 'TESTE DE IMPRESSÃO'),
    div(
      c.testNote,
      `${text(`${paper} • ${settings.printerCommandMode}`)}<br><small>Este papel não representa uma venda.</small>`,
    ),
    rule,
    itemList([item], true, 'ITEM DE TESTE'),
    totalBox(10, 0, true),
    rule,
    `<footer class="${c.footer}">Teste concluído<br><small>${text(formatBusinessDateTime(now()))}</small><br>
      <small>QuorvoOnline • impressão ${layout.paperWidth} mm</small></footer>`,
  ]
  const look = { ...pageLook(settings, layout), separator: 'dotted' as const }
  return receiptPage(look, { [bodyMarkers.test]: '2.0.267' }, settings.receiptTemplate, body.join('\n'))
}
