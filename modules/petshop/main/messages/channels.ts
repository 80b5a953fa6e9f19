import { byOperator } from '../../../../main/access/guards'
import { byPetRight } from '../frame/rights'
import { whatsappStatus } from './check'
import { listNotifications } from './list'
import { notificationText, printNotification, saveNotificationPdf } from './paper'
import { createNotification } from './queue'
import { listRules, saveRule } from './rules'
import { scanReminders } from './scan'
import { sendNotification } from './send'

/** What tutors hear from the shop. */
export const petMessageChannels = {
  'petshop:access': byOperator(() => ({ allowed: true as const, whatsapp: whatsappStatus() })),
  ...byPetRight('petshop_notifications_view', {
    'petshop:notifications:list': listNotifications,
    'petshop:notification-rules:list': listRules,
    'petshop:notification:copy': notificationText,
    'petshop:notification:print': printNotification,
    'petshop:notification:pdf': saveNotificationPdf,
  }),
  ...byPetRight('petshop_notifications_edit', {
    'petshop:notification-rule:save': saveRule,
    'petshop:notification:create': createNotification,
    'petshop:automation:scan': scanReminders,
  }),
  'petshop:notification:send': byPetRight('petshop_notifications_send', sendNotification),
}
