/** A sold line whose cost would change. */
export type CostChange = {
  itemId: number
  saleId: number
  saleNumber: string
  customerId: number
  customerName: string
  productId: number
  productName: string
  /** As it was sold. */
  name: string
  quantity: number
  unitPrice: number
  lineTotal: number
  currentUnitCost: number
  nextUnitCost: number
  currentLineCost: number
  nextLineCost: number
  impact: number
  match: 'Variação atual' | 'Nome exato' | 'Cadastro original'
}

export type UnmatchedCost = {
  itemId: number
  saleId: number
  saleNumber: string
  name: string
  quantity: number
  currentUnitCost: number
  reason: string
}

/** What the costs and the profit of past sales would become, were they made with today's costs. */
export type CostRepairPlan = {
  period: { dateFrom: string; dateTo: string }
  saleCount: number
  itemCount: number
  changedItems: number
  affectedSales: number
  affectedCustomers: number
  unmatchedItems: number
  /** Sold for less than they had cost, or cost now. */
  warningItems: number
  currentCost: number
  proposedCost: number
  currentProfit: number
  proposedProfit: number
  profitDifference: number
  canApply: boolean
  /** The largest of them. */
  changes: CostChange[]
  unmatched: UnmatchedCost[]
  warnings: CostChange[]
}

/** What whoever applies a plan has to send along: nobody does it by accident. */
export const costRepairWord = 'RECALCULAR_CUSTOS'

export type CostRepairResult = {
  ok: true
  changedItems: number
  affectedSales: number
  affectedCustomers?: number
  /** Without one nothing had to change. */
  backup?: { fileName: string; createdAt: string }
  /** How the period stands now. */
  preview: CostRepairPlan
}
