/*
 * Fetches the reports of the online shop from the cloud, after checking that the shop uses the
 * delivery model. The local part only settles the period and translates the type; the figures are
 * returned as they arrive.
 */
import type { ReportRequest } from '../../../common/reports/request'
import type { ReportResult } from '../../../common/reports/result'
import type { DeliveryReportType } from '../../../common/reports/types'
import { activeBusinessProfile } from '../../business/profile'
import { serverRequest } from '../../server/request'
import type { Marked } from '../reading/beside'
import { reportScope } from '../reading/scope'

/**
 * The Record type demands an entry for each delivery type, so a new one without a cloud name does
 * not compile.
 */
const cloudTypes: Record<DeliveryReportType, string> = {
  delivery_daily: 'operations',
  delivery_drivers: 'drivers',
  delivery_tables: 'tables',
}

/** Orders, drivers and tables of the online shop: the cloud knows them. */
export async function deliveryReport(type: DeliveryReportType, request: ReportRequest): Promise<ReportResult & Marked> {
  if (activeBusinessProfile().key !== 'delivery') throw new Error('Este relatório pertence ao módulo Delivery.')
  const { start: from, end: to } = reportScope(request)
  const query = new URLSearchParams({ type: cloudTypes[type], from, to })
  const options = { timeout: 60_000, retries: 1, cacheTtl: 10_000 }
  // The cast checks nothing at run time: the cloud has to answer in the shape of a ReportResult.
  return (await serverRequest(`/api/storefront/reports?${query}`, options)) as unknown as ReportResult
}
