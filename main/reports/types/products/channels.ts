/*
 * Answers the two requests for product reports. Each handler first asserts the management right of
 * the current operator, which throws for others, and only then has the data read. The text passed
 * along ends the error message.
 */
import type { ProductsSoldRequest } from '../../../../common/reports/products-sold'
import { byOperator } from '../../../access/guards'
import { assertCurrentOperatorManagement } from '../../../access/rights'
import { answerBeside, type Known, readBeside } from '../../reading/beside'

export const productReportChannels = byOperator({
  'reports:products-sold': (request: ProductsSoldRequest & Known = {}) => {
    assertCurrentOperatorManagement('abrir os relatórios de produtos')
    return answerBeside('productsSold', request)
  },
  'reports:product-categories': () => {
    assertCurrentOperatorManagement('consultar as categorias dos relatórios')
    return readBeside('productCategories', undefined)
  },
})
