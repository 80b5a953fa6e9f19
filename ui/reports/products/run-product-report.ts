import { runReport } from '../run/run-report'

/** Opens a report that is put together by choosing products and suppliers. */
export async function openProductReport(type: string, title: string): Promise<void> {
  await runReport(type, title)
}
