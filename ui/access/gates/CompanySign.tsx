import { useBranding } from '../../shell/appearance/use-branding'
import { Head } from '../../shell/kit/figures/Head'

const promises: readonly [string, string][] = [
  ['Histórico identificado', 'Cada operação fica vinculada ao responsável.'],
  ['Continua funcionando offline', 'Vendas e caixa ficam salvos neste computador.'],
  ['SINCRONIZAÇÃO AUTOMÁTICA', 'Os dados são atualizados em segundo plano.'],
  ['PIN particular', 'Nunca informe seu PIN a outro operador.'],
]

/** Whose till this is, beside the PIN. */
export function CompanySign({ companyName, maintenance = false }: { companyName: string; maintenance?: boolean }) {
  const branding = useBranding()
  return (
    <section className="sign">
      <p>
        <img src={branding.logoUrl || './favicon.svg'} alt="" />
        <small>{maintenance ? 'Acesso técnico temporário' : 'ACESSO PROTEGIDO • IDENTIDADE DA EMPRESA'}</small>
      </p>
      <h1>{companyName || branding.tradeName}</h1>
      <Head
        title="Seu caixa pronto para começar."
        below="Entre com seu PIN individual para manter vendas, cancelamentos e movimentações no usuário correto."
      />
      <ul className="caption">
        {promises.map(([title, text]) => (
          <li key={title}>
            <b>{title}</b>
            <p>{text}</p>
          </li>
        ))}
      </ul>
    </section>
  )
}
