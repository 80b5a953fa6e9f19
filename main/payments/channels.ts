/*
 * Binds the payment channels to their handlers, with byOperator around the whole map. Saving or
 * switching a payment method is wrapped in byOwnerOnHost as well, and saving the Pix key or mode
 * in byOwner. The channels that create, follow or cancel a charge have no further guard here.
 */
import { byOperator, byOwner, byOwnerOnHost } from '../access/guards'
import { createPixCharge, createPointOrder, pixChargeStatus, pointOrderStatus } from './charges'
import { localPaymentConfig, paymentConfigStatus } from './config'
import { listPaymentMethods } from './methods'
import { providerChannels } from './providers/credentials'
import { readPixKey, savePixKey, savePixMode } from './providers/pix-choice'
import { cancelPixCharge, changePixMethod } from './release'
import { savePaymentMethod, togglePaymentMethod } from './save-method'

const methods = 'As formas de pagamento'
const ofReceiving = 'alterar os recebimentos desta empresa'

/**
 * The provider channels are spread into the middle, so a name listed below them would replace one
 * of theirs.
 */
export const paymentChannels = byOperator({
  'payment-methods:list': listPaymentMethods,
  'payment-methods:save': byOwnerOnHost(methods, savePaymentMethod),
  'payment-methods:toggle': byOwnerOnHost(methods, togglePaymentMethod),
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
})
