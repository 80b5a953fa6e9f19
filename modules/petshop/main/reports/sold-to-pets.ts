import { saleBusinessDateSql } from '../../../../main/reports/daily'

/**
 * Lines that were sold for animals, as `l` and `i`, with their sales; `when` is a condition on the day. It begins with the
 * sales, whose days stand in an index with their states: beginning with the lines would read each of their sales whole.
 */
export const soldToPets = (when: string): string =>
  `sales s CROSS JOIN petshop_sale_item_links l ON l.sale_id = s.id JOIN sale_items i ON i.id = l.sale_item_id
   WHERE ${saleBusinessDateSql} ${when} AND s.status NOT IN ('cancelled', 'refunded')`
