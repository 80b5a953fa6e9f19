import './progress.css'
import { Check, CircleX, LoaderCircle } from 'lucide-react'
import { issuingSteps } from '../../../common/fiscal/status'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Head } from '../../shell/kit/figures/Head'
import { FoldedNotice } from '../../shell/kit/notices/FoldedNotice'

/** How far a sale's document is. */
export type FiscalProgress = {
  status: 'loading' | 'success' | 'warning' | 'error'
  stage: number
  documentType: string
  saleNumber: string
  message: string
  error: string
  help: string
  technicalError: string
}

const looks = {
  loading: ['info', 'EMISSÃO FISCAL EM SEGUNDO PLANO'],
  success: ['success', 'DOCUMENTO AUTORIZADO'],
  warning: ['warning', 'VENDA CONCLUÍDA • AGUARDANDO NOTA'],
  error: ['error', 'EMISSÃO NÃO CONCLUÍDA'],
} as const

const titles: Record<string, string> = { nfe: 'Emitindo NF-e', nfce: 'Emitindo NFC-e' }

/** A note on its way while the next customer is served: a notice like the others, with its steps folded away. */
export function FiscalIssueProgress({ state }: { state: FiscalProgress }) {
  const { status, saleNumber } = state
  const [type, above] = looks[status]
  const steps = issuingSteps(status === 'success')
  const stage = Math.min(steps.length - 1, Math.max(0, Math.trunc(state.stage) || 0))
  const [error, help, technical] = [state.error, state.help, state.technicalError].map(text => text.trim())
  const failed = (status === 'warning' || status === 'error') && Boolean(error || help || technical)
  const reason = error || 'A SEFAZ não aprovou o documento.'
  const share = status === 'success' || status === 'error' ? 100 : Math.max(14, ((stage + 1) / steps.length) * 100)
  const line = `${saleNumber && `Venda ${saleNumber} • `}${state.message || steps[stage]}`
  return (
    <FoldedNotice type={type} busy={status === 'loading'} words={failed ? `${reason} ${line}` : line}>
      <Head above={above} title={titles[state.documentType] ?? 'Corrigindo documento fiscal'} below={line} />
      {failed && (
        <p className="two">
          <strong>{reason}</strong>
          {help}
        </p>
      )}
      <progress value={share} max={100} aria-label={steps[stage]} />
      <ol className="issuing-steps">
        {steps.map((name, at) => (
          <Step key={name} name={name} at={at} stage={stage} status={status} />
        ))}
      </ol>
      {failed && technical && (
        <details>
          <summary>Ver erro técnico completo</summary>
          <small>{technical}</small>
        </details>
      )}
      <small className="quiet">O caixa permanece livre; a fila fiscal mantém a tentativa salva.</small>
    </FoldedNotice>
  )
}

type StepProps = { name: string; at: number; stage: number; status: FiscalProgress['status'] }

function Step({ name, at, stage, status }: StepProps) {
  const done = status === 'success' || at < stage
  const current = !done && at === stage
  const icon = done ? Check : current && (status === 'error' ? CircleX : LoaderCircle)
  return (
    <li aria-current={current ? 'step' : undefined} aria-busy={(current && status !== 'error') || undefined}>
      {icon ? <Icon of={icon} /> : <span>{at + 1}</span>}
      {name}
    </li>
  )
}
