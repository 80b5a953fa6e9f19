import { LockKeyhole } from 'lucide-react'
import { EmptyState } from '../kit/lists/EmptyState'
import { useShell } from './shell'

/** Takes the place of a screen that is not for this person or this computer. */
export function HostProtectedNotice({ title = 'Cadastro protegido pelo Host' }: { title?: string }) {
  const { menu, vertical } = useShell('menu', 'vertical')
  const open = (route: string) => menu.some(row => row.route === route)
  return (
    <main className="work">
      <EmptyState
        icon={LockKeyhole}
        title={
          <>
            <small className="quiet">CAIXA CONECTADO • SOMENTE LEITURA</small>
            <br />
            {title}
          </>
        }
        text="Produtos, fotos, categorias, clientes, fornecedores, funcionários, pagamentos e dados fiscais chegam automaticamente do computador Host. Este caixa continua vendendo offline e recebe apenas o que mudou quando a conexão voltar."
      >
        {open(vertical.posPath) && (
          <a className="btn primary" href={`#${vertical.posPath}`}>
            Abrir frente de caixa
          </a>
        )}
        {open('/equipamentos') && (
          <a className="btn ghost" href="#/equipamentos">
            Configurar impressora ou balança
          </a>
        )}
      </EmptyState>
    </main>
  )
}
