import { createPixCharge, createPointOrder, pixChargeStatus, pointOrderStatus } from './charges'
import { localPaymentConfig, paymentConfigStatus } from './config'
import { listPaymentMethods } from './methods'
import { cancelPixCharge, changePixMethod } from './release'

export const paymentChannels = {
  'payment-methods:list': listPaymentMethods,
  'payment-config:local': localPaymentConfig,
  'payment-config:status': paymentConfigStatus,
  'pix:create': createPixCharge,
  'pix:status': pixChargeStatus,
  'pix:change-method': changePixMethod,
  'pix:cancel': cancelPixCharge,
  'point:create': createPointOrder,
  'point:status': pointOrderStatus,
}
