/*
 * Shows the board of tables where the shop has them switched on, and otherwise a hint with a
 * button to the settings. The board only reports what was chosen; the moves to the till are made
 * here.
 */
import { useNavigate } from 'react-router'
import { Button } from '../shell/kit/buttons/Button'
import { EmptyState } from '../shell/kit/lists/EmptyState'
import { useShell } from '../shell/layout/shell'
import { tenantCacheScope } from '../shell/words/tenant-scope'
import { TablesBoard } from './board/TablesBoard'
import { tillAddress } from './words'

/** The restaurant's tables. What is chosen here goes on at the till. */
export function TablesPage() {
  const { account, operator, vertical } = useShell('account', 'operator', 'vertical')
  const navigate = useNavigate()
  if (!vertical.tables)
    return (
      <main className="page">
        <EmptyState
          title="Ative Mesas e comandas nas configurações"
          text="Isso libera a central de mesas, o envio à cozinha e a opção de minimizar comandas neste caixa, sem alterar os outros computadores."
        >
          <Button onClick={() => navigate('/configuracoes')}>Abrir configurações</Button>
        </EmptyState>
      </main>
    )
  // Serves as cache scope and as React key, so another account or operator gets a freshly mounted
  // board and no state carries over from the one before.
  const scope = `${tenantCacheScope(account)}:${operator.id ?? operator.username}`
  return (
    <TablesBoard
      key={scope}
      cacheScope={scope}
      onGoToPos={() => navigate('/pdv')}
      onOpenTable={(table, action) => navigate(tillAddress(table, action))}
    />
  )
}
