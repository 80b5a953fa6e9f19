import type { CashSessionSummary } from '../../common/selling/cash'

/** What the company gets to know of a session's money, whether it is open or was just closed. Without a summary: nothing. */
export const cashFigures = (summary: CashSessionSummary | null | undefined) => ({
  totalSales: summary?.totalSales ?? 0,
  grossTotal: summary?.grossTotal ?? 0,
  productCost: summary?.productCost ?? 0,
  paymentFees: summary?.paymentFees ?? 0,
  taxTotal: summary?.taxTotal ?? 0,
  netRevenue: summary?.netRevenue ?? 0,
  netProfit: summary?.netProfit ?? 0,
  saleCount: summary?.saleCount ?? 0,
  openingAmount: summary?.openingAmount ?? 0,
  cashReceived: summary?.cashReceived ?? 0,
  cashChange: summary?.cashChange ?? 0,
  cashSupplies: summary?.cashSupplies ?? 0,
  cashWithdrawals: summary?.cashWithdrawals ?? 0,
  paymentBreakdown: {
    cash: summary?.cash ?? {},
    pix: summary?.pix ?? {},
    debit: summary?.debit ?? {},
    credit: summary?.credit ?? {},
    other: summary?.other ?? {},
  },
  paymentProviderBreakdown: summary?.paymentProviderBreakdown ?? [],
  pixProviderBreakdown: summary?.pixProviderBreakdown ?? [],
  cardProviderBreakdown: summary?.cardProviderBreakdown ?? [],
  payments: summary?.payments ?? [],
  methodBalances: summary?.methodBalances ?? {},
})
