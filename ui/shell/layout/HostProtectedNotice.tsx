import { LockKeyhole } from 'lucide-react'
import { useNavigate } from 'react-router'
import { Button } from '../kit/buttons/Button'
import { EmptyState } from '../kit/lists/EmptyState'
import { useShell } from './shell'

/** Takes the place of a screen that is not for this person or this computer, and leads on from there. */
export function HostProtectedNotice({
  title = 'Cadastro protegido pelo Host',
  byHost = true,
}: {
  title?: string
  /** Whoever works here: the Host keeps it. Else this person lacks the right. */
  byHost?: boolean
}) {
  const { menu, vertical, switching } = useShell('menu', 'vertical', 'switching')
  const navigate = useNavigate()
  const open = (route: string) => menu.some(row => row.route === route)
  return (
    <main className="work">
      <EmptyState
        icon={LockKeyhole}
        title={
          <>
            <small className="quiet">{byHost ? 'CAIXA CONECTADO • SOMENTE LEITURA' : 'ACESSO DO FUNCIONÁRIO'}</small>
            <br />
            {title}
          </>
        }
        text={
          byHost
            ? 'Produtos, fotos, categorias, clientes, fornecedores, funcionários, pagamentos e dados fiscais chegam automaticamente do computador Host. Este caixa continua vendendo offline e recebe apenas o que mudou quando a conexão voltar.'
            : 'Quem administra a loja libera o acesso em Funcionários. Para continuar agora, entra alguém que já tem esse acesso.'
        }
      >
        {!byHost && switching && (
          <Button look="primary" onClick={switching.run}>
            {switching.label}
          </Button>
        )}
        {!byHost && (
          <Button look="ghost" onClick={() => navigate(-1)}>
            Voltar
          </Button>
        )}
        {byHost && open(vertical.posPath) && (
          <a className="btn primary" href={`#${vertical.posPath}`}>
            Abrir frente de caixa
          </a>
        )}
        {byHost && open('/equipamentos') && (
          <a className="btn ghost" href="#/equipamentos">
            Configurar impressora ou balança
          </a>
        )}
      </EmptyState>
    </main>
  )
}
