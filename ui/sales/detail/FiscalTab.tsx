/*
 * Splits on where the sale was made. For a sale of this register it shows the authorized note, a
 * notice that a cancelled sale gets none, or the badge text of the state so far. For a sale of
 * another register it tells which one made it and what can still be done from here. `kind` decides
 * which actions are offered, `details` what is shown, and `refresh` is handed on to the fiscal
 * section.
 */
import { type Fields, textOf } from '../../../common/fields'
import type { SaleDetailAnswer } from '../../../main/sales-history/detail'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Notice } from '../../shell/kit/notices/Notice'
import { fiscalBadge, fiscalDocumentLabel } from '../../shell/words/sale/fiscal-badge'
import { SaleFiscalSection } from '../actions/fiscal/SaleFiscalSection'
import { hasNote, type kindOf, withNote } from './facts'
import type { SaleDialogs } from './use-sale-dialogs'

/** The sale's note, or how it gets one. */
export function FiscalTab({
  details,
  kind,
  dialogs,
  refresh,
}: {
  details: SaleDetailAnswer
  kind: ReturnType<typeof kindOf>
  dialogs: SaleDialogs
  refresh(): Promise<void>
}) {
  // Judged by the fiscal document where there is one, else by the sale's own `fiscal_status`. The
  // heading, the body and the cancel button below all follow this one answer.
  const authorized = hasNote(details)
  // An empty obstacle means that the step can be taken. A sale made here also needs an authorized
  // note before this button shows, while a remote one does not. It is built before the split
  // because both views put it in their heading.
  const cancel = !kind.obstacle('cancel') && (kind.isRemote || authorized) && (
    <Button danger onClick={() => dialogs.show('cancel')}>
      {kind.isRemote ? 'Cancelar venda' : 'Cancelar nota e venda'}
    </Button>
  )
  // Remote sales leave here, so everything after this line deals with a sale of this register.
  if (kind.isRemote) return <OtherRegister details={details} kind={kind} cancel={cancel} refresh={refresh} />
  return (
    <>
      <Head above="DOCUMENTO FISCAL" title={authorized ? 'Nota autorizada' : 'Emitir nota desta venda'}>
        {cancel}
      </Head>
      {authorized ? (
        <Document of={details.fiscalDocument ?? details.sale} />
      ) : kind.isOver ? (
        <Notice type="info">Venda cancelada não pode receber nota.</Notice>
      ) : (
        <p className="quiet">{fiscalBadge(withNote(details)).text}</p>
      )}
      {(authorized || !kind.isOver) && <SaleFiscalSection details={details} refresh={refresh} />}
    </>
  )
}

/**
 * Takes the fiscal document or, where there is none, the sale itself, and reads the same field
 * names from either. A missing value becomes a dash or a short text, never an empty line.
 */
function Document({ of: note }: { of: Fields }) {
  // The label also fills in for a missing `model`: `NFC-e` gives 65, any other label gives 55.
  const label = fiscalDocumentLabel(note)
  return (
    <dl className="bill">
      <Line name="Modelo">
        {label} • {textOf(note.model) || (label === 'NFC-e' ? '65' : '55')}
      </Line>
      <Line name="Nota / série">
        {textOf(note.number) || '—'} / {textOf(note.series) || '—'}
      </Line>
      <Line name="Protocolo">{textOf(note.protocol) || '—'}</Line>
      <Line name="Chave de acesso">{textOf(note.access_key) || 'Não informada'}</Line>
    </dl>
  )
}

/**
 * Two separate answers shape this view: `kind.commands` picks the title and whether the fiscal
 * section is there, while the obstacle to correcting the payment picks the tone and wording of the
 * notice.
 */
function OtherRegister({
  details,
  kind,
  cancel,
  refresh,
}: {
  details: SaleDetailAnswer
  kind: ReturnType<typeof kindOf>
  cancel: React.ReactNode
  refresh(): Promise<void>
}) {
  // `access` or its `origin` may be absent. The empty object keeps this from throwing, and the
  // notice then says `outro computador` and leaves the register out.
  const { deviceName, registerCode } = details.access?.origin ?? {}
  const corrects = !kind.obstacle('correct payment')
  return (
    <>
      <Head above="VENDA DE OUTRO CAIXA" title={kind.commands ? 'Controle remoto pelo Host' : 'Consulta consolidada'}>
        {cancel}
      </Head>
      {kind.commands && <Notice type="info">{kind.obstacle('cancel')}</Notice>}
      <Notice type={corrects ? 'success' : 'info'}>
        Esta venda foi feita em {deviceName || 'outro computador'}
        {registerCode && ` • Caixa ${registerCode}`}
        {corrects
          ? '. Como este computador é o Host, ele pode corrigir o pagamento e enviar comandos de impressão ou emissão fiscal ao caixa de origem. A execução acontece naquele caixa e fica registrada na auditoria.'
          : '. Alterações, impressão e emissão fiscal permanecem no computador que originou a venda.'}
      </Notice>
      {kind.commands && <SaleFiscalSection details={details} refresh={refresh} />}
    </>
  )
}
