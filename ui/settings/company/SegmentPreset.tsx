import { useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { notify } from '../../shell/kit/notices/notify'
import { useForm } from '../form/form'

/** What the main process stores at once when a segment's first categories and rules are laid out. */
const storedWithIt = [
  'business_segment',
  'company_activity_type',
  'scale_enabled',
  'expiry_notifications_enabled',
  'default_ncm',
  'default_cfop_same_state_third_party',
] as const

/** Lays out what a trade usually starts with. Unlike the fields around it, it holds at once. */
export function SegmentPreset() {
  const form = useForm()
  const [busy, setBusy] = useState(false)

  async function apply() {
    setBusy(true)
    try {
      const segment = form.text('business_segment', 'market')
      const { label, settings } = await rendererApi.invoke('business-segment:preset', { segment, apply: true })
      form.adopt(settings, storedWithIt)
      form.set({ low_stock_alert_enabled: '1' })
      notify(
        `${label}: categorias e padrões iniciais aplicados. Confirme NCM, CST/CSOSN, CFOP e IBS/CBS com o contador.`,
        'info',
      )
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível aplicar a pré-configuração.'), 'error')
    } finally {
      setBusy(false)
    }
  }

  return (
    <Button busy={busy} onClick={apply}>
      Aplicar pré-configuração do segmento
    </Button>
  )
}
