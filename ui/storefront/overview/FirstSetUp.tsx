import { Store } from 'lucide-react'
import type { RefObject } from 'react'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { useStoreForm } from '../form'

/** There is nothing to fill in before there is a store. */
export function FirstSetUp({ corner }: { corner: RefObject<HTMLButtonElement | null> }) {
  const { open } = useStoreForm()
  return (
    <>
      <div className="work">
        <EmptyState
          icon={Store}
          title="Comece criando seu catálogo"
          text="Escolha o endereço e o modelo inicial para depois editar cada configuração."
        />
      </div>
      <footer>
        <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => open('overview')}>
          Ir para primeira configuração
        </NextStep>
      </footer>
    </>
  )
}
