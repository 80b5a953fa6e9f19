import '../credit.css'
import { type ReactNode, useEffect, useState } from 'react'
import { type Fields, isSet, listOf, numberOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { SaleSlipsDialog } from '../../../finance/charges/SaleSlipsDialog'
import { handleProductScan } from '../../../pos/cart/scan'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { Field } from '../../../shell/kit/fields/Field'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Loading } from '../../../shell/kit/lists/Loading'
import { Skeleton } from '../../../shell/kit/lists/Skeleton'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useScans } from '../../../shell/scanner/use-scans'
import { formatIsoDate } from '../../../shell/words/dates'
import { runSaleBookletAction } from './booklet'
import {
  type BookletAction,
  closeBooklet,
  leaveBooklet,
  openedBooklet,
  type SaleBooklet,
  useBooklets,
} from './booklets'

/** What a sale on store credit brought with it, as long as the operator looks at it. */
export function BookletWindow() {
  const booklet = useBooklets(openedBooklet)
  // Another screen comes in front: whoever comes back finds the till free.
  useEffect(() => leaveBooklet, [])
  // The next customer's goods: whoever reads them has seen enough.
  const scans = useScans(code => {
    leaveBooklet()
    handleProductScan(code, true)
  }, '[role="dialog"]')
  if (!booklet) return null
  const { creditSaleId, chargeType, making, generationError } = booklet
  if (chargeType !== 'boleto') return <Booklet key={creditSaleId} booklet={booklet} scans={scans} />
  if (making)
    return (
      <Modal title="Boletos da venda" extraWide topLayer onClose={closeBooklet} footer={<Done />}>
        <div ref={scans}>
          <Loading title="Gerando boletos…" />
        </div>
      </Modal>
    )
  return (
    <SaleSlipsDialog title="Boletos da venda" creditSaleId={creditSaleId} onClose={closeBooklet}>
      <div ref={scans}>
        <Notice type="warning">
          {generationError && `A venda já está salva; não repita a venda. ${generationError}`}
        </Notice>
      </div>
    </SaleSlipsDialog>
  )
}

const Done = ({ disabled }: { disabled?: boolean }) => (
  <Button look="primary" disabled={disabled} onClick={closeBooklet}>
    Concluir
  </Button>
)

/** The machine's printers; without one the system's own dialog asks. */
function usePrinters() {
  const [printers, setPrinters] = useState<Fields[] | null>(null)
  const [chosen, choose] = useState('')
  useEffect(() => {
    let wanted = true
    rendererApi
      .invoke('printer:list')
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

/** As long as what comes: nothing moves under the finger then. */
const likely: Fields = { amount: 100, due_date: '2000-01-01', booklet_payment_id: 1 }
const likelyCode = 'CAR-00000000-000000'

function Booklet({ booklet, scans }: { booklet: SaleBooklet; scans: ReturnType<typeof useScans> }) {
  const running = useBooklets(state => state.running !== '')
  const { printers, chosen, choose } = usePrinters()
  const { making, pdfPath, customerPhone, installments, fallbackCount, scheduledCount, generationError } = booklet
  const first = making ? likely : booklet.detail?.installments[0]
  const action = (id: BookletAction, label: string, missing = false) => (
    <Button disabled={making || running || missing} onClick={() => runSaleBookletAction(id, chosen)}>
      {label}
    </Button>
  )
  /** What is known once it is made. */
  const later = (words: string) => (making ? <Skeleton>{words}</Skeleton> : words)
  const lines: [name: string, value: ReactNode][] = [
    ['PDF guardado', later(pdfPath || 'Arquivo disponível nos detalhes do cliente')],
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
      title={making ? 'Gerando carnê…' : 'Carnê criado e salvo'}
      extraWide
      topLayer
      initialFocus="footer > .primary"
      onClose={closeBooklet}
      footer={
        <>
          <small className="quiet start">Carnê, fiado e cupom comum permanecem separados no histórico.</small>
          <Done disabled={running} />
        </>
      }
    >
      <Head
        above="VENDA CONCLUÍDA COMO CARNÊ"
        title={later(booklet.bookletCode || likelyCode)}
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
            {later(value!)}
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
      <div className="booklet-actions" ref={scans}>
        {action('open', 'Visualizar carnê agora')}
        {action('print', chosen ? 'Imprimir direto' : 'Escolher e imprimir')}
        {action('pdf', 'Salvar outro PDF')}
        {action('whatsapp', 'Compartilhar no WhatsApp', !customerPhone)}
        {action('folder', 'Abrir pasta', !pdfPath)}
      </div>
    </Modal>
  )
}
