type SalesPage = { total_page?: unknown; totalPages?: unknown; sales?: unknown; size?: unknown }

/** Whether there is a page before and after; without a total, a full page promises another. */
export function salesPageInfo(answer: SalesPage, page: number) {
  const pages = answer.total_page ?? answer.totalPages
  const rows = Array.isArray(answer.sales) ? answer.sales.length : -1
  const hasNext = pages == null ? rows >= (Number(answer.size) || 100) : page < Number(pages)
  return { page, hasPrevious: page > 1, hasNext }
}
