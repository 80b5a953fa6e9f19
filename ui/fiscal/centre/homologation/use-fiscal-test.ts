/*
 * Runs the two fiscal tests for the screen and keeps the typed product and the last result as
 * React state. A run first passes the checks that can stop it; then ask saves the form if a note
 * is due, sends the payload and has the answer read. What comes out goes to the result, to a
 * notice and, when the tax office was reached, to the status held by load. A failure becomes a
 * result too and is thrown on to centre.run.
 */
import { useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { fiscalRejectionMessage } from '../../../../common/fiscal/rejections'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { useNow } from '../../../shell/use-now'
import type { Run } from '../../../shell/use-run'
import { withClientTimeout } from '../../../shell/with-timeout'
import { onShopClock } from '../../../shell/words/shop-clock'
import type { ConfigForm } from '../form/use-config-form'
import { activeCooldown } from '../load/status'
import type { useLoading } from '../load/use-loading'
import type { CentreView } from '../views'
import { type FiscalTestProduct, fiscalTestProduct } from './product'
import { buildFiscalTestPayload, type FiscalTestAction, fiscalTestRefusal } from './request'
import { type FiscalTestResult, fiscalTestResult } from './result'

/**
 * The texts name their limits in words, so ms and late must change together: 150_000 ms is the 2
 * min e 30 s of the second text.
 */
const waits = {
  status: {
    ms: 40_000,
    late: 'A consulta SEFAZ passou de 40 segundos. O botão foi liberado; confira a VPS fiscal e tente novamente.',
    passed: 'Conexão fiscal validada.',
  },
  issue_test: {
    ms: 150_000,
    late: 'A SEFAZ não concluiu a homologação dentro de 2 min e 30 s. O teste foi liberado; confira o diagnóstico antes de repetir.',
    passed: 'NFC-e 65 de homologação autorizada/processada pelo emissor.',
  },
}

/** The two tests against the tax office: whether it answers, and one note without value. */
export function useFiscalTest(centre: {
  form: ConfigForm
  load: ReturnType<typeof useLoading>
  run: Run
  production: boolean
  open(view: CentreView): void
}) {
  const { form, load, production } = centre
  const [typed, setTyped] = useState<Partial<FiscalTestProduct>>({})
  const [result, setResult] = useState<FiscalTestResult | null>(null)
  const cooldown = activeCooldown(load.status, useNow(10_000))
  // Worked out on each render instead of being stored, so a change in the form reaches the
  // product; only what was typed is state.
  const product = fiscalTestProduct(form.config, typed)

  /** What must be put right first is said, and its page opened. */
  function mayIssue(): boolean {
    // The pause comes before the form, because no correction of the form would end it; hence no
    // page is opened here.
    if (cooldown) {
      const end = onShopClock(cooldown.until).toLocaleString('pt-BR')
      notify(
        `A SEFAZ está em pausa por Consumo Indevido (656) até ${end}. Aguarde e faça somente um teste depois desse horário.`,
        'error',
        8000,
      )
      return false
    }
    const refusal = fiscalTestRefusal(form.config, product)
    if (!refusal) return true
    notify(refusal.message, 'error', 12_000)
    centre.open(refusal.page)
    return false
  }

  async function ask(action: FiscalTestAction): Promise<void> {
    const { certificate } = form
    const issues = action === 'issue_test'
    // The numbers that the cloud counts on come back with the save.
    const saved: Fields = issues
      ? await withClientTimeout(
          form.store('all'),
          40_000,
          'O Cloud demorou para salvar a configuração fiscal. A tela foi liberada; salve novamente antes de repetir o teste.',
        )
      : {}
    // A status test saves nothing, so both values fall back to the form. The defaults step in for
    // undefined alone; a null from the save would be kept.
    const { nfceSeries = form.config.nfceSeries, nfceNumber = form.config.nfceNumber } = saved
    // The order matters: the form overrides the saved record, but series and number are put last,
    // or the form's older ones would win over those just saved.
    const config = { ...saved, ...form.config, nfceSeries, nfceNumber }
    const answer = await withClientTimeout(
      rendererApi.invoke('fiscal:test', buildFiscalTestPayload(action, config, product, certificate)),
      waits[action].ms,
      waits[action].late,
    )
    const read = fiscalTestResult(answer, { action, form: form.config, status: load.status })
    setResult(read)
    // A status test that passed through connected alone has no code and may leave sefazReached
    // false, yet it proves the connection; a note must show real contact.
    if (read.sefazReached || (!issues && read.ok)) {
      const { cStat, xMotivo, responseTimeMs, queriedAt } = read
      load.reached({ code: cStat, cStat, message: xMotivo, xMotivo, responseTimeMs, queriedAt })
    }
    if (read.ok) notify(waits[action].passed)
    else notify(fiscalRejectionMessage(read.error || read.message || 'Teste fiscal reprovado.'), 'error', 12_000)
    // The save came before the note, so certificate and readiness are asked again even when the
    // note was rejected.
    if (issues) load.refresh(config)
  }

  return {
    product,
    // Builds on the latest state, so two changes made before the next render both survive.
    set: (changes: Partial<FiscalTestProduct>) => setTyped(now => ({ ...now, ...changes })),
    result,
    cooldown,
    async run(action: FiscalTestAction) {
      if (form.readOnly)
        return notify(
          'Os testes e alterações fiscais são feitos no computador Host. Este caixa usa a configuração central automaticamente nas vendas.',
          'warning',
        )
      if (action === 'issue_test' && (production || !mayIssue())) return
      await centre.run(action, async () => {
        // The old result is cleared first, so it can't be taken for the outcome of the run in
        // progress.
        setResult(null)
        try {
          await ask(action)
        } catch (failure) {
          // The result keeps the message as it came, while the error thrown to centre.run carries
          // the wording of fiscalRejectionMessage.
          const message = errorMessage(failure, 'Teste fiscal reprovado.')
          setResult({ ok: false, action, error: message, technicalError: message })
          throw new Error(fiscalRejectionMessage(message))
        }
      })
    },
  }
}
