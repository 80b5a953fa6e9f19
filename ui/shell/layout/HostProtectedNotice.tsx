import { LockKeyhole } from 'lucide-react'
import { useNavigate } from 'react-router'
import { Button } from '../kit/buttons/Button'
import { EmptyState } from '../kit/lists/EmptyState'
import type { ClosedBy } from './access'
import { useShell } from './shell'

const reasons: Record<ClosedBy, [above: string, text: string]> = {
  host: [
    'CAIXA CONECTADO • SOMENTE LEITURA',
    'Produtos, fotos, categorias, clientes, fornecedores, funcionários, pagamentos e dados fiscais chegam automaticamente do computador Host. Este caixa continua vendendo offline e recebe apenas o que mudou quando a conexão voltar.',
  ],
  plan: ['PLANO DA EMPRESA', 'Ela é de outro plano ou ramo de atividade. O suporte diz como incluí-la.'],
  settings: ['FUNÇÃO DESLIGADA', 'Ligue “Usar mesas e comandas” em Configurações para abrir esta tela.'],
  rights: [
    'ACESSO DO FUNCIONÁRIO',
    'Quem administra a loja libera o acesso em Funcionários. Para continuar agora, entra alguém que já tem esse acesso.',
  ],
}

/** Takes the place of a screen that is not for this person, this computer or this company, and leads on from there. */
export function HostProtectedNotice({
  title = 'Cadastro protegido pelo Host',
  by = 'host',
}: {
  title?: string
  by?: ClosedBy
}) {
  const { menu, vertical, switching } = useShell('menu', 'vertical', 'switching')
  const navigate = useNavigate()
  const open = (route: string) => menu.some(row => row.route === route)
  const [above, text] = reasons[by]
  const ways: Partial<Record<ClosedBy, [route: string, label: string][]>> = {
    host: [
      [vertical.posPath, 'Abrir frente de caixa'],
      ['/equipamentos', 'Configurar impressora ou balança'],
    ],
    plan: [['/suporte', 'Falar com o suporte']],
    settings: [['/configuracoes', 'Abrir Configurações']],
  }
  return (
    <main className="work">
      <EmptyState
        icon={LockKeyhole}
        title={
          <>
            <small className="quiet">{above}</small>
            <br />
            {title}
          </>
        }
        text={text}
      >
        {by === 'rights' && switching && (
          <Button look="primary" onClick={switching.run}>
            {switching.label}
          </Button>
        )}
        {ways[by]
          ?.filter(([route]) => open(route))
          .map(([route, label], at) => (
            <a key={route} className={at === 0 ? 'btn primary' : 'btn ghost'} href={`#${route}`}>
              {label}
            </a>
          ))}
        {by !== 'host' && (
          <Button look="ghost" onClick={() => navigate(-1)}>
            Voltar
          </Button>
        )}
      </EmptyState>
    </main>
  )
}
