/*
 * Shows the window of one parked PIX charge, with the dialogs for confirming it by hand and for
 * cancelling its sale. The store of charges holds three ids, and PendingPixCard looks each of them
 * up in the list of parked charges; the buttons open a dialog by writing an id there, and closing
 * clears it. From the status, the type and the connection, Card decides which text, code and
 * actions are on offer. The payment work itself is done by the functions imported from finish and
 * give-up, which the buttons and dialogs call.
 */
import { Check, CloudOff } from 'lucide-react'
import { createPortal } from 'react-dom'
import { maskCpfCnpj } from '../../../../common/documents'
import { currency } from '../../../../common/money'
import { pixProviderName } from '../../../../common/selling/pix-providers'
import { kindOf } from '../../../pos/payments/parked-kind'
import { usePos } from '../../../pos/state'
import type { ParkedCharge } from '../../../pos/types'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { Total } from '../../../shell/kit/figures/Total'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useNow } from '../../../shell/use-now'
import { isOnline } from '../offline'
import { copyPixCode } from '../panel/copy-code'
import { QrCode } from '../panel/QrCode'
import { useTimeToRead } from '../panel/time-to-read'
import { hideParkedCharge, setCharges, useCharges } from '../state'
import { chargeAmount, isReceived } from '../steps'
import { paidBeside, parkedChargeFigures } from './figures'
import { confirmParkedManualPix, confirmPendingPixWithAuthorization, retryParkedSale } from './finish'
import { cancelPendingPix, changeParkedPixMethod, parkedMoneyBack } from './give-up'

/** One charge of the background, with everything that can be done about it. */
export function PendingPixCard() {
  const { shownId, confirmingId, cancellingId } = useCharges()
  const parked = usePos(state => state.parkedCharges)
  // The charge is looked up anew on every render and not kept, so a window shows its present
  // status and disappears by itself once the charge has left the list.
  const found = (id: string) => parked.find(charge => charge.id === id)
  // The order of the ids must match the order of the names. The three are independent: a charge
  // can be shown and have its dialog open over the card at the same time.
  const [shown, confirming, cancelling] = [shownId, confirmingId, cancellingId].map(found)
  // The dialog for confirming asks for the type again, so it goes away if the charge stops being
  // an automatic PIX while it is open. The portal takes the windows out of the layout of whatever
  // renders this component.
  return createPortal(
    <>
      {shown && <Card charge={shown} />}
      {confirming?.type === 'pix' && <ConfirmDialog charge={confirming} />}
      {cancelling && <CancelDialog charge={cancelling} />}
    </>,
    document.getElementById('root') ?? document.body,
  )
}

/**
 * The provider on the charge wins over the one stored with the PIX data, and a charge that has
 * neither is named as Mercado Pago.
 */
const providerOf = ({ provider, pix }: ParkedCharge) => pixProviderName(provider || pix?.provider || 'mercado_pago')

function Card({ charge }: { charge: ParkedCharge }) {
  const { id, status, type, error, tabLabel, manualWithoutQr, pix } = charge
  // Keyed by the id, so switching to another charge starts the reading time again. Until a second
  // after drawing, a plain Enter is swallowed, and one that repeats because the key is held down
  // is swallowed later too. Alt+Enter passes.
  useTimeToRead(id, 'pix')
  // The hook has to stay on the left: behind the || it would be skipped on some renders, which
  // React does not allow. Either sign of a lost connection is enough.
  const away = useCharges(state => state.parkedOffline) || !isOnline()
  const { waiting } = parkedChargeFigures(charge, useNow(1000))
  const processing = status === 'processing'
  const failed = status === 'error'
  // A PIX by key is confirmed by a person and not by polling, so a lost connection changes neither
  // its texts nor its buttons.
  const offline = type === 'pix' && away
  const provider = providerOf(charge)
  const releasing = status === 'releasing'
  // While the sale is being concluded or its payment method released, every button in the footer
  // is disabled, so a second press cannot start another action on the same charge.
  const blocked = processing || releasing
  // Once the money is in, the code is no longer shown or copied and the button for another payment
  // method disappears, since the customer could otherwise pay twice.
  const received = isReceived(charge)
  // What other payments of this sale already cover. When it is zero the card says that the amount
  // is that of the whole sale.
  const beside = paidBeside(charge)
  const close = () => hideParkedCharge(id)

  // The order matters: a failed sale is asked about before the connection, because its PIX is
  // already approved and the operator has to act. Only a charge that is neither being concluded
  // nor failed can read as preserved offline.
  const [caption, sentence] = processing
    ? ['CONCLUINDO VENDA', 'Baixando estoque, emitindo a nota quando solicitada e preparando a impressão.']
    : failed
      ? ['PAGAMENTO APROVADO • AÇÃO NECESSÁRIA', error]
      : offline
        ? [
            'SEM CONEXÃO • PIX PRESERVADO',
            'QR ocultado. Quando a conexão voltar, este mesmo pagamento será consultado antes de voltar a exibir o código; se já estiver pago, a venda terá baixa automática.',
          ]
        : [
            'PIX MANTIDO EM SEGUNDO PLANO',
            type === 'pix'
              ? `${provider} continua sendo consultado automaticamente, mesmo com esta janela fechada.`
              : 'Depois de conferir o crédito na conta, marque como recebido para concluir a venda.',
          ]
  // The primary button follows the safest next step: retrying for a failed sale, closing for an
  // automatic PIX that is still waiting, confirming for a PIX by key. The focus selector relies on
  // this, as it looks for an enabled primary button in the footer; changing the looks moves what
  // Enter does. Confirming an automatic PIX and cancelling merely set an id here, and the PIN is
  // asked for in the dialog.
  return (
    <Modal
      extraWide
      className="pix-card"
      title={`${kindOf(charge)} • ${tabLabel || 'Venda aguardando'}`}
      // Whoever comes back to this sale by a key has been handed something else: Enter must not say that the PIX came in.
      initialFocus={type === 'pix-manual' && !received ? '[data-pay-otherwise]' : 'footer .primary:not(:disabled)'}
      onClose={close}
      footer={
        <>
          <Button
            className="start"
            small="Exige PIN e motivo"
            disabled={blocked}
            onClick={() => setCharges({ cancellingId: id })}
          >
            Cancelar venda
          </Button>
          {!received && (
            <Button
              data-pay-otherwise
              small="Sem PIN • mantém os produtos"
              disabled={blocked}
              onClick={() => changeParkedPixMethod(charge)}
            >
              {releasing ? 'Alterando…' : 'Mudar pagamento'}
            </Button>
          )}
          <Button look={type === 'pix' && !failed ? 'primary' : 'plain'} disabled={blocked} onClick={close}>
            Fechar e continuar vendendo
          </Button>
          {failed ? (
            <Button look="primary" disabled={blocked} onClick={() => retryParkedSale(charge)}>
              Tentar concluir novamente
            </Button>
          ) : type === 'pix' ? (
            <Button
              small="Somente após conferir • exige PIN"
              disabled={blocked}
              onClick={() => setCharges({ confirmingId: id })}
            >
              Confirmar manualmente
            </Button>
          ) : (
            <Button
              look="primary"
              shortcut="Alt+Enter"
              title="Alt+Enter · confirmar recebimento"
              disabled={blocked}
              onClick={() => confirmParkedManualPix(charge)}
            >
              Já recebi o PIX
            </Button>
          )}
        </>
      }
    >
      <header className="charge-head">
        <p className="two">
          <small className="quiet">{caption}</small>
          <strong>{tabLabel || 'Venda com PIX'}</strong>
          <small>{sentence}</small>
        </p>
        <time>{processing ? '...' : waiting}</time>
      </header>
      <div className="charge-pix">
        {manualWithoutQr || offline || received ? (
          <div className="charge-state">
            <Icon of={received ? Check : CloudOff} />
            <p className="two">
              <strong>
                {received ? 'PIX recebido' : manualWithoutQr ? 'PIX manual · sem QR Code' : 'Sem internet'}
              </strong>
              <small>
                {received
                  ? 'O cliente já pagou: o código não é mostrado de novo.'
                  : manualWithoutQr
                    ? 'Confira o recebimento na conta da loja antes de confirmar.'
                    : `O QR anterior pode já ter sido pago. Confira a conta ${provider} antes de marcar como recebido ou trocar a forma.`}
              </small>
            </p>
          </div>
        ) : (
          <QrCode charge={charge} alt="QR Code PIX" waiting="QR Code ainda carregando" />
        )}
        <div className="charge-exact">
          <Total of={chargeAmount(charge)} />
          <small>{beside ? `O resto da venda, ${currency(beside)}, já está pago` : 'Valor exato desta venda'}</small>
          {Boolean(pix?.copyPaste) && !offline && !received && (
            <Button onClick={() => copyPixCode(pix!.copyPaste)}>Copiar código PIX</Button>
          )}
        </div>
      </div>
      <Facts charge={charge} waiting={waiting} offline={offline} provider={provider} />
      {failed && (
        <Notice type="error">
          <strong>O pagamento está confirmado, mas a venda ainda precisa terminar.</strong>
          <br />
          {error || 'Revise os dados fiscais ou tente novamente.'}
        </Notice>
      )}
    </Modal>
  )
}

/**
 * Card passes on the waiting time and connection state it has worked out itself, so the facts
 * cannot disagree with the heading above them.
 */
type FactsProps = { charge: ParkedCharge; waiting: string; offline: boolean; provider: string }

function Facts({ charge: { context, type }, waiting, offline, provider }: FactsProps) {
  // Any document type other than these two is presented as a sale without a fiscal document.
  const fiscal = ['nfce', 'nfe'].includes(context.documentType)
  // A document on file is not enough: the customer must also have asked for it on the receipt.
  // Otherwise the note reads as one for an unnamed consumer.
  const named = context.cpfRequested && context.customer.document
  // Each row holds a name, the fact and a remark, in the order in which they are unpacked below.
  // The name is also the React key, so two rows must not share one.
  const facts = [
    ['TEMPO AGUARDANDO', waiting, 'Você pode continuar registrando outras vendas.'],
    [
      'NOTA FISCAL',
      !fiscal
        ? 'Sem documento fiscal'
        : `Fiscal • ${named ? maskCpfCnpj(context.customer.document) : 'consumidor final'}`,
      fiscal
        ? 'A emissão será tentada assim que o pagamento for confirmado.'
        : 'O pagamento será concluído sem emissão fiscal.',
    ],
    [
      'CONFIRMAÇÃO',
      offline
        ? 'Pausada • consulta ao reconectar'
        : type === 'pix'
          ? `Automática pelo ${provider}`
          : 'Manual após conferência',
      'Nenhuma venda é concluída duas vezes; o identificador do pagamento fica vinculado ao recebimento.',
    ],
  ]
  return (
    <div className="facts">
      {facts.map(([name, fact, remark]) => (
        <p key={name} className="two">
          <small className="quiet">{name}</small>
          <strong>{fact}</strong>
          <small className="quiet">{remark}</small>
        </p>
      ))}
    </div>
  )
}

function ConfirmDialog({ charge }: { charge: ParkedCharge }) {
  // Taken from the PIX itself, in cents, because this is the credit to look for in the provider's
  // account: 2000 becomes R$ 20,00.
  const amount = currency(Number(charge.pix?.amountCents) / 100)
  // The charge is not handed to onConfirm. The dialog is tied to it through confirmingId in the
  // store, which closing resets.
  return (
    <PinAuthorizationDialog
      danger
      title="Confirmar PIX Checkout manualmente"
      description={`Use somente depois de conferir o crédito de ${amount} na conta ${providerOf(charge)}. A operação será registrada na auditoria e a venda será concluída com os dados fiscais salvos.`}
      reasonLabel="Motivo da confirmação manual (opcional)"
      confirmLabel="Autorizar e concluir venda"
      onConfirm={confirmPendingPixWithAuthorization}
      onClose={() => setCharges({ confirmingId: '' })}
    />
  )
}

function CancelDialog({ charge }: { charge: ParkedCharge }) {
  const amount = currency(chargeAmount(charge))
  // The sentence on what goes back to the customer. It is used in both descriptions, as other
  // parts may have been paid even when the PIX was not.
  const back = parkedMoneyBack(charge)
  // A received PIX is no longer a charge to be called off, so the text speaks of returning money
  // instead of cancelling at the provider. In the other text, back && leaves out the whole
  // sentence about refunds when there is nothing to say; its value lands in the string as it is,
  // so it has to be a string even then.
  const description = isReceived(charge)
    ? `O PIX desta venda já foi recebido. ${back} O responsável fica registrado na auditoria.`
    : `Esta ação remove o atendimento de ${amount} dos pagamentos aguardando. O sistema confere primeiro se o PIX já foi aprovado, tenta cancelar a cobrança remota e registra o responsável na auditoria.${
        back && ` Depois do cancelamento, o que já foi pago volta ao cliente. ${back}`
      }`
  // As with confirming, the charge is known by its id in the store, here cancellingId, and not by
  // an argument to onConfirm.
  return (
    <PinAuthorizationDialog
      danger
      title={`Cancelar ${charge.tabLabel || 'venda com PIX'}`}
      description={description}
      reasonLabel="Motivo obrigatório do cancelamento"
      confirmLabel="Autorizar e cancelar venda"
      onConfirm={cancelPendingPix}
      onClose={() => setCharges({ cancellingId: '' })}
    />
  )
}
