/*
 * Makes the workbook first and asks for its place afterwards, so a report that can't be made fails
 * before a dialog opens. The caller hears either `canceled` or the name of the written file.
 */
import { writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { ReportExportPayload } from '../../../common/reports/result'
import { replaceChosen } from '../../frame/chosen-file'
import { businessDate, businessTimezone } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { makeBeside } from '../reading/beside'

/** Makes a spreadsheet of a report and lets the operator choose where it goes. */
export async function saveReportWorkbook(report: ReportExportPayload) {
  const company = tenantRequestContext()
  const workbook = await makeBeside('workbook', { report, zone: businessTimezone() })
  // Making the workbook takes time, in which the company may change: the one noted at the start is
  // checked before its data is offered for saving.
  assertTenantRequestContext(company)
  const filePath = await state.desktop.chooseTarget({
    title: 'Baixar planilha do relatório',
    path: join(state.desktop.folder('documents'), `QuorvoOnline-Relatorio-${businessDate()}.xlsx`),
    filter: { name: 'Planilha Excel', extensions: ['xlsx'] },
  })
  if (!filePath) return { canceled: true as const }
  // The bytes go to the path that `replaceChosen` hands over, not straight to `filePath`.
  await replaceChosen('sheet', filePath, unfinished => writeFile(unfinished, workbook))
  return { ok: true as const, fileName: basename(filePath) }
}
