/*
 * Lists the program's background jobs as plain data: a name, a first delay, an interval and the
 * function to run. Importing it starts none of them; whoever starts the list counts the delays
 * from that moment, in milliseconds. The jobs cover sync, printers, scales, online orders,
 * reminders, fiscal retries and updates. They are independent entries, with no field by which one
 * could wait for another.
 */
import { countPartsElsewhere } from '../../modules/autoparts/main/workshop/warranties/with-sale'
import { keepDailyCopies } from '../backup/daily'
import { shareWaitingCompanyRecord } from '../company/record/upload'
import { notifyCreditDueOnceDaily } from '../credit/notices/due-notice'
import { scheduleCreditBookletPaymentRefresh } from '../credit/tracking/background'
import { processFiscalRetryQueue } from '../fiscal/queue/run'
import { getSetting } from '../frame/settings'
import { notifyOperationalAlerts } from '../notifications/alerts'
import { checkDeliveryOnlineOrders, refreshOrders } from '../online-orders/arriving/poll'
import { renewReceivingInBackground } from '../payments/providers/receiving'
import { warmPrinterList } from '../printing/windows/printers'
import { warmThread } from '../reports/reading/threads'
import { refreshScaleLoad } from '../scales/load/background'
import { startScaleSerial } from '../scales/serial'
import { keepStoreCurrent, publishChanges } from '../storefront/catalog/background'
import { prepareStoreWithAccount } from '../storefront/prepare'
import { startBackgroundSyncController } from '../sync/cycle/background'
import { synchronizeAfterStart } from '../sync/cycle/everything'
import { syncPresenceHeartbeat } from '../sync/device/heartbeat'
import { syncHostHistory544 } from '../sync/history/recovery'
import { checkAndInstallUpdate, tellUpdateAtStart } from '../updates/run/check'
import { keepNumberKnown } from '../whatsapp/number'
import { scheduleCompanyWhatsappDueReminders } from '../whatsapp/reminders/scan'
import { runCacheMaintenance } from './cache-maintenance'
import { prepareDesktop } from './shortcut/shortcuts'

/** Work while the program runs: once, where `everyMs` is 0. A failure is logged and never stops the next round. */
export type Timer = { name: string; firstMs: number; everyMs: number; run(): unknown }

/**
 * With firstMs 3000 and everyMs 20_000, 'Presença' is due at 3, 23 and 43 seconds. Four jobs share
 * a firstMs of 12_000, so none of them may count on another having finished. A job with everyMs 0
 * that fails gets no second try from this list. A name does not set the pace: 'Limpeza semanal' is
 * called every 6 * 3_600_000 ms, which is six hours, and any longer limit has to come from the
 * function itself.
 */
export const timers: Timer[] = [
  { name: 'Sincronização em segundo plano', firstMs: 0, everyMs: 0, run: startBackgroundSyncController },
  { name: 'Ícone da empresa', firstMs: 1200, everyMs: 0, run: prepareDesktop },
  { name: 'Pré-aquecimento das impressoras adiado', firstMs: 1200, everyMs: 0, run: warmPrinterList },
  { name: 'Leitura de relatórios', firstMs: 2500, everyMs: 0, run: warmThread },
  { name: 'Publicação de produtos', firstMs: 0, everyMs: 0, run: publishChanges },
  { name: 'Loja da assinatura', firstMs: 0, everyMs: 0, run: prepareStoreWithAccount },
  { name: 'Cópia do dia', firstMs: 0, everyMs: 0, run: () => keepDailyCopies() },
  { name: 'Balança', firstMs: 900, everyMs: 0, run: startScaleSerial },
  { name: 'Carga da balança', firstMs: 60_000, everyMs: 60_000, run: refreshScaleLoad },
  {
    name: 'Presença',
    firstMs: 3000,
    everyMs: 20_000,
    // The token is asked for again in each round, so a login or logout counts from the next one,
    // at most 20 seconds later. Without a token the heartbeat is skipped and the falsy setting is
    // returned, which run allows, since its result is unknown.
    run: () => getSetting('auth_token') && syncPresenceHeartbeat(),
  },
  { name: 'Monitor de pedidos online', firstMs: 3500, everyMs: 10_000, run: checkDeliveryOnlineOrders },
  { name: 'Pedidos online', firstMs: 3000, everyMs: 3000, run: refreshOrders },
  { name: 'Vendas dos outros caixas', firstMs: 15_000, everyMs: 30_000, run: syncHostHistory544 },
  { name: 'Peças de garantia', firstMs: 60_000, everyMs: 5 * 60_000, run: countPartsElsewhere },
  { name: 'Número do WhatsApp', firstMs: 4000, everyMs: 15 * 60_000, run: keepNumberKnown },
  { name: 'Mensagens da empresa', firstMs: 12_000, everyMs: 60_000, run: scheduleCompanyWhatsappDueReminders },
  { name: 'Recebimento por PIX', firstMs: 60_000, everyMs: 60_000, run: renewReceivingInBackground },
  { name: 'Fiados a cobrar', firstMs: 3500, everyMs: 3_600_000, run: notifyCreditDueOnceDaily },
  { name: 'Lembretes', firstMs: 3500, everyMs: 60_000, run: notifyOperationalAlerts },
  { name: 'Consulta de carnês', firstMs: 6000, everyMs: 3_600_000, run: scheduleCreditBookletPaymentRefresh },
  { name: 'Limpeza semanal', firstMs: 12_000, everyMs: 6 * 3_600_000, run: () => runCacheMaintenance() },
  { name: 'Dados da empresa', firstMs: 120_000, everyMs: 120_000, run: shareWaitingCompanyRecord },
  { name: 'Fila fiscal', firstMs: 30_000, everyMs: 600_000, run: () => processFiscalRetryQueue() },
  { name: 'Nova versão', firstMs: 15_000, everyMs: 0, run: tellUpdateAtStart },
  {
    name: 'Atualização ao abrir',
    firstMs: 45_000,
    everyMs: 0,
    // The arrow puts off the call until the job is due and hands over the reason, which a bare
    // function reference could not do.
    run: () => checkAndInstallUpdate({ reason: 'startup-background' }),
  },
  {
    name: 'Atualização periódica',
    firstMs: 30 * 60_000,
    everyMs: 30 * 60_000,
    // The first periodic check waits the full 30 minutes because the one at opening has already
    // run at 45 seconds. Checks are thus due at 0:45, 30:00, 60:00 and so on.
    run: () => checkAndInstallUpdate({ reason: 'periodic' }),
  },
  { name: 'Sincronização inicial', firstMs: 12_000, everyMs: 0, run: synchronizeAfterStart },
  {
    name: 'Alterações da loja online',
    firstMs: 12_000,
    everyMs: 600_000,
    run: keepStoreCurrent,
  },
]
