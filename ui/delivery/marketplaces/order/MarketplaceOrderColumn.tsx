import { Banknote, Bike, ChefHat, MapPin, Navigation, Printer, StickyNote, Truck, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { rendererApi } from '../../../shell/client'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { type KeyChoice, Keys } from '../../../shell/kit/buttons/Keys'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { notify } from '../../../shell/kit/notices/notify'
import { isAdministrator } from '../../../shell/layout/access'
import { useShell } from '../../../shell/layout/shell'
import { useRun } from '../../../shell/use-run'
import { formatDateTimeShort, formatTime } from '../../../shell/words/dates'
import { formatPhone, formatQuantity3 } from '../../../shell/words/formats'
import { platformNames } from '../../../shell/words/orders/labels'
import { askMarketplace, sendCommand } from '../ask'
import {
  isBroughtByShop,
  isOver,
  moneyOf,
  numberLabel,
  optionText,
  type Provider,
  type Step,
  statusLabel,
  statusOf,
  statusType,
  stepNames,
  stepsOf,
} from '../marketplace'
import { CancelDialog, type CancelReason, cancelReasons99, reasonsOf } from './CancelDialog'
import { HiredCourierDialog } from './HiredCourierDialog'
import { kitchenOrderOf } from './kitchen-order'
import { OwnCourierDialog } from './OwnCourierDialog'

const stepIcons: Record<Step, typeof ChefHat> = {
  accept: ChefHat,
  prepare: ChefHat,
  ready: ChefHat,
  dispatch: Truck,
  'own-courier': Bike,
}

type Window = { of: 'own-courier' } | { of: 'courier'; quote: Fields } | { of: 'cancel'; reasons: CancelReason[] }

/** For whom, where to, what is in it and who pays; under it what the shop can tell the marketplace now. */
export function MarketplaceOrderColumn({
  order,
  canReport,
  corner,
  onClose,
  onAsked,
}: {
  order: Fields & { provider: Provider }
  canReport: boolean
  corner: Ref<HTMLButtonElement>
  onClose(): void
  /** Asks how the order stands now. */
  onAsked(): Promise<void>
}) {
  const { provider, id } = order
  const isAdmin = isAdministrator(useShell('operator').operator)
  const { busy, run } = useRun()
  // A ticket needn't wait for the marketplace.
  const printing = useRun()
  const [window, setWindow] = useState<Window>()
  const [tracking, setTracking] = useState<Fields>()
  const isIfood = provider === 'ifood'
  const [next, ...others] = stepsOf(order)
  const isUnderWay = !isOver(order)
  const tracks = isIfood && isUnderWay

  const command = (action: string, fields?: Fields) =>
    run(action, async () => {
      try {
        const { message, unanswered } = await sendCommand({ ...fields, id, action })
        const words = textOf(message) || 'Solicitação enviada; aguardando confirmação do canal.'
        notify(words, unanswered ? 'warning' : 'success')
        // What was typed is still needed if it has to be said again.
        if (!unanswered) setWindow(undefined)
      } catch (failure) {
        // The order stands elsewhere than this screen believed.
        onAsked()
        throw failure
      }
      // Until it is known how the order stands, the corner offers no other step.
      await onAsked()
    })

  const askQuote = () =>
    run('courier', async () => {
      const { data } = await askMarketplace('quotes', { id })
      setWindow({ of: 'courier', quote: recordOf(data) })
    })

  const actions: Record<string, () => unknown> = {
    print: () =>
      printing.run('print', async () => {
        const { skipped } = await rendererApi.invoke('delivery:order:print', {
          order: kitchenOrderOf(order),
          printerSlot: 'both',
        })
        if (skipped) notify('Configure as impressoras de cozinha e balcão.', 'warning')
        else notify('Pedido enviado às impressoras.')
      }),
    track: () =>
      run('track', async () => {
        const { data } = await askMarketplace('tracking', { id })
        setTracking(recordOf(data))
      }),
    courier: askQuote,
    cancel: () =>
      run('cancel-reasons', async () => {
        const reasons = isIfood ? reasonsOf(await askMarketplace('cancel-reasons', { id })) : cancelReasons99
        setWindow({ of: 'cancel', reasons })
      }),
    'own-courier': () => setWindow({ of: 'own-courier' }),
  }
  const press = (action: string) => (actions[action] ?? (() => command(action)))()

  const keys: KeyChoice[] = [
    { id: 'print', label: 'Imprimir pedido', icon: Printer },
    ...others.map(step => ({ id: step, label: stepNames[step], icon: stepIcons[step] })),
    ...(tracks && canReport && statusOf(order) !== 'delivered'
      ? [{ id: 'courier', label: 'Consultar entregador e valor', icon: Bike }]
      : []),
    ...(tracks && next ? [{ id: 'track', label: 'Acompanhar entrega', icon: Navigation }] : []),
    ...(isUnderWay && canReport
      ? [{ id: 'cancel', label: `Solicitar cancelamento${isAdmin ? '' : ' • só administrador'}`, icon: X }]
      : []),
  ].map(key => ({
    ...key,
    disabled: !!(key.id === 'print' ? printing.busy : busy) || (key.id === 'cancel' && !isAdmin),
  }))

  const { total } = moneyOf(order)
  const cornerStep = next ?? (tracks ? 'track' : undefined)
  return (
    <>
      <section className="aside marketplace-order" aria-label={`Pedido ${textOf(order.number)}`}>
        <Head
          above={[numberLabel(order), platformNames[provider], formatTime(order.createdAt)].filter(Boolean).join(' • ')}
          title={textOf(order.customer) || 'Cliente'}
          below={
            <>
              {textOf(order.phone) && formatPhone(order.phone)} <Tag type={statusType(order)}>{statusLabel(order)}</Tag>
            </>
          }
        >
          <IconButton icon={X} label="Fechar" onClick={onClose} />
        </Head>
        <div className="bill">
          <p>
            <Icon of={MapPin} />
            <span className="two">
              {textOf(order.address) || 'Endereço não fornecido pelo canal.'}
              <small>
                {isBroughtByShop(order)
                  ? 'Entrega realizada pela loja.'
                  : 'Entrega ou retirada conforme modalidade do canal.'}
              </small>
            </span>
          </p>
          {textOf(order.notes) && (
            <p>
              <Icon of={StickyNote} />
              <span>{textOf(order.notes)}</span>
            </p>
          )}
          {tracking && <Tracking {...tracking} />}
        </div>
        <div className="roll">
          <ol>
            {listOf(order.items).map((item, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the marketplace gives its lines no name of their own.
              <li key={at} className="line">
                <b>{formatQuantity3(item.quantity)}</b>
                <span className="two">
                  {textOf(item.name)}
                  {[textOf(item.notes), ...listOf(item.options).map(optionText)].filter(Boolean).map(text => (
                    <small key={text}>{text}</small>
                  ))}
                </span>
              </li>
            ))}
          </ol>
        </div>
        <Payment order={order} />
        <Keys label="Este pedido" keys={keys} onPress={press} />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        total={total}
        busy={!!busy && busy === cornerStep}
        disabled={!cornerStep || !!busy}
        onClick={() => cornerStep && press(cornerStep)}
      >
        {next ? stepNames[next] : tracks ? 'Acompanhar entrega' : statusLabel(order)}
      </NextStep>
      {window?.of === 'own-courier' && (
        <OwnCourierDialog
          busy={!!busy}
          onClose={() => setWindow(undefined)}
          onSend={fields => command('dispatch', fields)}
        />
      )}
      {window?.of === 'courier' && (
        <HiredCourierDialog
          quote={window.quote}
          mayHire={isAdmin}
          busy={busy}
          onClose={() => setWindow(undefined)}
          onAsk={askQuote}
          onHire={quoteId => command('request_driver', { quoteId })}
        />
      )}
      {window?.of === 'cancel' && (
        <CancelDialog
          reasons={window.reasons}
          busy={!!busy}
          onClose={() => setWindow(undefined)}
          onSend={fields => command('cancel', fields)}
        />
      )}
    </>
  )
}

/** What whoever hands the order over has to collect, or need not. */
function Payment({ order }: { order: Fields }) {
  const { prepaid, toCollect, fromCourier, paidInChannel } = moneyOf(order)
  return (
    <div className="bill">
      <p>
        <Icon of={Banknote} />
        <span className="two">
          {toCollect > 0 ? 'Cobrar do cliente' : paidInChannel ? 'Pago no canal' : 'Confira o pagamento no canal'}
          {toCollect > 0 && <small>Pago no canal: {moneyText(prepaid)}</small>}
        </span>
        {(toCollect > 0 || paidInChannel) && <b>{moneyText(toCollect || prepaid)}</b>}
      </p>
      {fromCourier > 0 && (
        <p>
          <Icon of={Bike} />
          <span className="two">Receber do entregador</span>
          <b>{moneyText(fromCourier)}</b>
        </p>
      )}
    </div>
  )
}

const Tracking = ({ expectedDelivery, trackDate }: Fields) => (
  <p role="status">
    <Icon of={Navigation} />
    <span className="two">
      Previsão: {formatDateTimeShort(expectedDelivery, 'Ainda não informada')}
      <small>
        Acompanhamento informado pelo canal • Atualizado: {formatDateTimeShort(trackDate, 'Aguardando localização')}
      </small>
    </span>
  </p>
)
