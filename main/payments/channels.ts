import { byOwner, onHost } from '../access/guards'
import { createPixCharge, createPointOrder, pixChargeStatus, pointOrderStatus } from './charges'
import { localPaymentConfig, paymentConfigStatus } from './config'
import { listPaymentMethods } from './methods'
import { providerChannels } from './providers/credentials'
import { readPixKey, savePixKey, savePixMode } from './providers/pix-choice'
import { cancelPixCharge, changePixMethod } from './release'
import { savePaymentMethod, togglePaymentMethod } from './save-method'

const byOwnerOnHost = <Handler extends (payload: never) => unknown>(handler: Handler): Handler =>
  byOwner('alterar as formas de pagamento', onHost('As formas de pagamento', handler))
const ofReceiving = 'alterar os recebimentos desta empresa'

export const paymentChannels = {
  'payment-methods:list': listPaymentMethods,
  'payment-methods:save': byOwnerOnHost(savePaymentMethod),
  'payment-methods:toggle': byOwnerOnHost(togglePaymentMethod),
  'payment-config:local': localPaymentConfig,
  'payment-config:status': paymentConfigStatus,
  ...providerChannels,
  'integration:pix-manual:get': readPixKey,
  'integration:pix-manual:save': byOwner(ofReceiving, savePixKey),
  'integration:pix-mode:save': byOwner(ofReceiving, savePixMode),
  'pix:create': createPixCharge,
  'pix:status': pixChargeStatus,
  'pix:change-method': changePixMethod,
  'pix:cancel': cancelPixCharge,
  'point:create': createPointOrder,
  'point:status': pointOrderStatus,
}
