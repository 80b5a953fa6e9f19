import * as autoparts from './autoparts'
import * as branches from './branches'
import * as catalog from './catalog'
import * as credit from './credit'
import * as customers from './customers'
import * as deliveries from './deliveries'
import * as finance from './finance'
import * as history from './history'
import * as messages from './messages'
import * as petServices from './pet-services'
import * as pets from './pets'
import * as repairs from './repairs'
import * as returns from './returns'
import * as sales from './sales'
import * as service from './service'
import * as shop from './shop'
import * as stock from './stock'
import * as storefront from './storefront'
import type { Table } from './table'

/** Every table that all shops have. A reference may name a table further down: nothing checks it before rows are written. */
export const tables: Table[] = [
  ...Object.values(shop),
  ...Object.values(catalog),
  ...Object.values(sales),
  ...Object.values(stock),
  ...Object.values(customers),
  ...Object.values(credit),
  ...Object.values(finance),
  ...Object.values(returns),
  ...Object.values(service),
  ...Object.values(storefront),
  ...Object.values(deliveries),
  ...Object.values(messages),
  ...Object.values(autoparts),
  ...Object.values(pets),
  ...Object.values(petServices),
  ...Object.values(repairs),
  ...Object.values(branches),
  ...Object.values(history),
]
