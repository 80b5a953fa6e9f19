import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { CompanySign } from './CompanySign'
import { GateFrame } from './GateFrame'
import { type LoginSync, loginProgress } from './login-progress'

/** Stands where the PIN was while the company's data are on their way, and counts them. */
export function LoginProgress({
  companyName,
  sync,
  fallback,
}: {
  companyName: string
  sync: LoginSync | null
  fallback: string
}) {
  const { bar, detail, footer } = loginProgress(sync ?? {})
  const counts = Number(sync?.progress?.total) > 0
  return (
    <GateFrame account="QuorvoOnline" busy onLogout={() => {}}>
      <main className="split">
        <CompanySign companyName={companyName} />
        <section className="aside" role="status">
          <Head
            above="ACESSO AO CAIXA"
            title="Preparando o caixa"
            below={counts ? detail : sync?.message || fallback}
          />
          <progress max={100} value={counts ? bar : undefined} aria-label={footer} />
        </section>
        <NextStep busy="Aguarde...">Entrar no PDV</NextStep>
      </main>
    </GateFrame>
  )
}
