import '../credit.css'
import { useEffect, useState } from 'react'
import { type Fields, isSet, listOf, numberOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { SaleSlipsDialog } from '../../../finance/charges/SaleSlipsDialog'
import { ask } from '../../../pos/ask'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Field } from '../../../shell/kit/fields/Field'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Notice } from '../../../shell/kit/notices/Notice'
import { formatIsoDate } from '../../../shell/words/dates'
import { type BookletAction, closeBooklet, runSaleBookletAction, type SaleBooklet, useBooklet } from './booklet'

/** What a sale on store credit brought with it, as long as the operator looks at it. */
export function BookletWindow() {
  const booklet = useBooklet(state => state.booklet)
  if (!booklet) return null
  if (booklet.chargeType !== 'boleto') return <Booklet key={booklet.creditSaleId} booklet={booklet} />
  return (
    <SaleSlipsDialog title="Boletos da venda" creditSaleId={booklet.creditSaleId} onClose={closeBooklet}>
      <Notice type="warning">
        {booklet.generationError && `A venda já está salva; não repita a venda. ${booklet.generationError}`}
      </Notice>
    </SaleSlipsDialog>
  )
}

/** The machine's printers; without one the system's own dialog asks. */
function usePrinters() {
  const [printers, setPrinters] = useState<Fields[] | null>(null)
  const [chosen, choose] = useState('')
  useEffect(() => {
    let wanted = true
    ask('printer:list')
      .then(answer => {
        if (!wanted) return
        const known = listOf(answer.printers)
        const usual = known.find(printer => isSet(printer.isDefault))
        setPrinters(known)
        choose(textOf(answer.selected) || textOf(usual?.name))
      })
      .catch(() => wanted && setPrinters([]))
    return () => {
      wanted = false
    }
  }, [])
  return { printers, chosen, choose }
}

function Booklet({ booklet }: { booklet: SaleBooklet }) {
  const running = useBooklet(state => state.running !== '')
  const { printers, chosen, choose } = usePrinters()
  const { pdfPath, customerPhone, installments, fallbackCount, scheduledCount, generationError } = booklet
  const first = booklet.detail?.installments[0]
  const action = (id: BookletAction, label: string, missing = false) => (
    <Button disabled={running || missing} onClick={() => runSaleBookletAction(id, chosen)}>
      {label}
    </Button>
  )
  const lines = [
    ['PDF guardado', pdfPath || 'Arquivo disponível nos detalhes do cliente'],
    [
      booklet.whatsappAutomatic
        ? 'WhatsApp automático enviado/agendado'
        : customerPhone
          ? 'Compartilhamento manual disponível'
          : 'Cliente sem WhatsApp',
      booklet.whatsappAutomatic
        ? 'A automação da empresa cuidará da mensagem e dos lembretes.'
        : 'Use o botão abaixo quando quiser abrir a conversa com o PDF preparado.',
    ],
  ]
  const charges = [
    ['PIX por parcela', `${booklet.readyCount}/${installments} prontas`],
    ...(first
      ? [
          ['Primeira parcela', currency(numberOf(first.amount) - numberOf(first.paid_amount))],
          ['Vencimento', formatIsoDate(first.due_date)],
          ['Status', textOf(first.booklet_payment_id) ? 'Aguardando pagamento' : 'Preparada'],
        ]
      : []),
  ]
  return (
    <Modal
      title="Carnê criado e salvo"
      extraWide
      topLayer
      initialFocus="footer > .primary"
      onClose={closeBooklet}
      footer={
        <>
          <small className="quiet start">Carnê, fiado e cupom comum permanecem separados no histórico.</small>
          <Button look="primary" disabled={running} onClick={closeBooklet}>
            Concluir
          </Button>
        </>
      }
    >
      <Head
        above="VENDA CONCLUÍDA COMO CARNÊ"
        title={booklet.bookletCode}
        below={`${booklet.customerName} • ${installments} parcela(s). Nenhum valor entrou no caixa agora.`}
      />
      {fallbackCount > 0 && (
        <Notice type="warning">
          {fallbackCount} QR Code(s) usaram o PIX manual de contingência. A venda continua salva e pode ser conferida
          antes do envio.
        </Notice>
      )}
      {scheduledCount > 0 && (
        <Notice>
          {scheduledCount} boleto(s) de parcelas futuras ficaram programados para serem emitidos perto do vencimento.
        </Notice>
      )}
      {generationError && (
        <Notice type="warning">A venda e o carnê já estão salvos; não repita a venda. {generationError}</Notice>
      )}
      <dl className="bill">
        {lines.map(([name, value]) => (
          <Line key={name} name={name}>
            {value}
          </Line>
        ))}
      </dl>
      <small className="quiet">COBRANÇA SALVA JUNTO COM O CARNÊ</small>
      <div className="figures">
        {charges.map(([name, value]) => (
          <Figure key={name} name={name}>
            {value}
          </Figure>
        ))}
      </div>
      <Field label="Impressora do carnê" hint="Escolha a impressora A4 ou use o diálogo do Windows.">
        <select
          className="input"
          value={chosen}
          disabled={running || !printers}
          onChange={event => choose(event.target.value)}
        >
          <option value="">{printers ? 'Abrir diálogo do Windows' : 'Carregando impressoras...'}</option>
          {printers?.map(printer => (
            <option key={textOf(printer.name)} value={textOf(printer.name)}>
              {textOf(printer.displayName) || textOf(printer.name)}
              {isSet(printer.isDefault) && ' • padrão'}
            </option>
          ))}
        </select>
      </Field>
      <div className="booklet-actions">
        {action('open', 'Visualizar carnê agora')}
        {action('print', chosen ? 'Imprimir direto' : 'Escolher e imprimir')}
        {action('pdf', 'Salvar outro PDF')}
        {action('whatsapp', 'Compartilhar no WhatsApp', !customerPhone)}
        {action('folder', 'Abrir pasta', !pdfPath)}
      </div>
    </Modal>
  )
}
