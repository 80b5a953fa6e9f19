import { rendererApi } from '../../../shell/client'
import { Notice } from '../../../shell/kit/notices/Notice'
import { usePolling } from '../../../shell/layout/use-polling'

const everyMs = 4000

/** The customer can still pay the installment's code, or is doing so: its provider is asked as long as somebody waits. */
export function AwaitedCode({ installmentId }: { installmentId: number }) {
  usePolling(() => rendererApi.invoke('credit:installment-charge', { installmentId }).catch(() => {}), everyMs)
  return (
    <Notice>Esta parcela tem um código que o cliente pode pagar. Se ele já pagou, a baixa entra aqui sozinha.</Notice>
  )
}
