/*
 * Creates a product row of type 'service' from a loosely typed request and hands it to the
 * storefront sync. Fields are normalised and given defaults while the row is built, and insert and
 * revision bump run in one transaction. The sync is queued only after that transaction has
 * returned the new id.
 */
import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { digitsOf } from '../../../common/text'
import { products } from '../../database/schema/catalog'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { bumpDataRevision } from '../../frame/data-revision'
import { state } from '../../frame/state'
import { queueStorefrontProductSync } from '../../storefront/catalog/product-queue'

/** Something that is sold as work, not as goods: no stock, no cost, but a duration and the city's tax. */
export function saveServiceProduct(request: Fields & { name: string }) {
  const name = textOf(request.name)
  if (!name) throw new Error('Informe o nome do serviço.')
  // Used three times below: as the internal notes, as the storefront text and as the fallback for
  // service_description, which ends at the name if both are blank.
  const notes = textOf(request.notes)
  const flag = (field: string) => (isSet(request[field]) ? 1 : 0)
  // Keeps the digits only, at most seven: "1234-5/67" becomes "1234567".
  const code = (field: string) => digitsOf(request[field]).slice(0, 7)
  const { db } = state
  const id = db
    .transaction(() => {
      // A duration that is missing or 0 becomes 30 minutes, and anything shorter than 5 is raised
      // to 5: 3 is stored as 5, 45 stays 45.
      const made = insertRow(db, products, {
        barcode: null,
        name,
        category: textOf(request.category) || 'Serviços',
        unit: 'SERV',
        price: soundAmount(positive(request.price)),
        product_type: 'service',
        fiscal_item_type: 'service',
        notes,
        storefront_description: notes,
        service_duration_minutes: Math.max(5, numberOf(request.service_duration_minutes) || 30),
        requires_appointment: flag('requires_appointment'),
        storefront_published: flag('storefront_published'),
        storefront_billing_type: textOf(request.storefront_billing_type) || 'one_time',
        storefront_allow_backorder: 1,
        service_list_code: textOf(request.service_list_code),
        service_municipal_code: textOf(request.service_municipal_code),
        service_cnae: code('service_cnae'),
        service_city_code: code('service_city_code'),
        service_iss_rate: positive(request.service_iss_rate),
        service_iss_withheld: flag('service_iss_withheld'),
        service_taxation_nature: textOf(request.service_taxation_nature) || 'within_city',
        service_description: textOf(request.service_description) || notes || name,
        created_at: now(),
        updated_at: now(),
      })
      bumpDataRevision('service')
      return made
    })
    .immediate()
  // Must stay after the commit: a failed insert throws before this line, so no id of a rolled-back
  // row is queued.
  queueStorefrontProductSync([id], true)
  return { ok: true as const, id }
}
