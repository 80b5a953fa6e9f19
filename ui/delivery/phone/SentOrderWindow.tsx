import { confirmCheckout } from '../../checkout/sale/confirm'
import { clearedCheckout } from '../../checkout/sale/receiving'
import { resetSaleTab } from '../../pos/reset-tab'
import { setPos, updateDraft, usePos } from '../../pos/state'
import { closeWindow } from '../../pos/windows'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { notify } from '../../shell/kit/notices/notify'
import { useScreenOpen } from '../../shell/layout/shell'
import { formatDayAndTime } from '../../shell/words/dates'

/** An order was sent and nobody answered: only a look at "Delivery" tells whether it is there. */
export function SentOrderWindow() {
  const sentAt = usePos(({ draft }) => draft.orderSentAt)
  const mayLook = useScreenOpen('/delivery')

  function isThere() {
    setPos(clearedCheckout)
    resetSaleTab()
    notify('Venda retirada do caixa. O pedido segue em Delivery.')
  }

  function sendAgain() {
    updateDraft({ orderSentAt: '' })
    closeWindow()
    confirmCheckout()
  }

  return (
    <Dialog
      title="Pedido sem confirmação"
      topLayer
      onClose={closeWindow}
      initialFocus="footer .primary, footer button"
      actions={
        <>
          <Button onClick={sendAgain}>Enviar de novo</Button>
          <Button onClick={isThere}>Já está lá</Button>
          {mayLook && (
            <Button
              look="primary"
              onClick={() => {
                location.hash = '#/delivery'
              }}
            >
              Abrir Delivery
            </Button>
          )}
        </>
      }
    >
      <p>
        Ele pode já estar em Delivery: foi enviado em {formatDayAndTime(sentAt)}, e o servidor não respondeu. Confira
        antes de enviar de novo, ou serão dois pedidos iguais. Se já está lá, esta venda sai do caixa.
      </p>
    </Dialog>
  )
}
