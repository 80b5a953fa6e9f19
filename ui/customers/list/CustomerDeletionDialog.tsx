/*
 * Asks for a PIN before customers are deleted for good, and first says what goes with them. The
 * impact is fetched from the main process when the dialog opens and again when the ids change.
 * Until it is known the dialog can't be confirmed, and active charges keep it blocked as well. The
 * deletion itself is left to onConfirm.
 */
import { useEffect, useState } from 'react'
import type { FinancePurgeImpact } from '../../../main/finance/purge/purge'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { type Authorization, PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'

/**
 * all adds a warning to the text and nothing else; the count and the impact still come from ids,
 * which must therefore hold all the customers meant.
 */
export type Deletion = { ids: readonly number[] /** Of the company. */; all?: boolean }

type Impact = FinancePurgeImpact & { pets?: number }

/** Customers and what they owe go for good. Says what that takes along before anybody types a PIN. */
export function CustomerDeletionDialog({
  deletion: { ids, all },
  onClose,
  onConfirm,
}: {
  deletion: Deletion
  onClose(): void
  onConfirm(authorization: Authorization): Promise<unknown>
}) {
  // Undefined while it is being worked out, then figures or an error. Confirming needs figures
  // with activeCharges at 0: one active charge is enough to keep the button disabled.
  const [impact, setImpact] = useState<Impact | { error: string }>()
  useEffect(() => {
    let wanted = true
    // Clears the figures of the former selection, so nobody can confirm new ids on the strength of
    // old numbers.
    setImpact(undefined)
    rendererApi.invoke('entities:delete-impact', { table: 'customers', ids: [...ids] }).then(
      ({ linked }) => wanted && setImpact(linked as Impact),
      failure => wanted && setImpact({ error: errorMessage(failure) }),
    )
    return () => {
      // An answer for ids that have since changed, or for a closed dialog, is ignored. The effect
      // compares the array itself, so the parent should pass the same one as long as the selection
      // is the same.
      wanted = false
    }
  }, [ids])

  return (
    <PinAuthorizationDialog
      title={`Excluir definitivamente ${ids.length} cliente(s)`}
      description={
        <>
          {impactText(impact)}{' '}
          {all &&
            'Você selecionou TODOS os clientes desta empresa, ativos e inativos, incluindo todas as páginas e ignorando os filtros da lista. '}
          O cadastro dos clientes, contas vinculadas, fiados, carnês e boletos serão excluídos definitivamente. Vendas
          realizadas, documentos fiscais e histórico dos valores já pagos serão preservados para manter os resultados.
          Cancele cobranças ainda ativas no banco antes de excluir. Confira a quantidade e informe seu PIN para
          confirmar.
        </>
      }
      reasonLabel="Motivo da exclusão"
      confirmLabel="Excluir cliente e cobranças"
      confirmDisabled={!impact || 'error' in impact || impact.activeCharges > 0}
      danger
      onClose={onClose}
      onConfirm={onConfirm}
    />
  )
}

function impactText(impact: Impact | { error: string } | undefined): string {
  if (!impact) return 'Calculando vínculos...'
  if ('error' in impact) return impact.error
  const { customers, accounts, installments, booklets, activeCharges, pets } = impact
  // Absent or 0 pets add nothing. With 3, a sentence about them follows, and its leading space
  // parts it from the one before.
  const animals = pets ? ` ${pets} pet(s), com agenda, planos, contratos, mensagens e documentos.` : ''
  return `${customers} cliente(s), ${accounts} conta(s), ${installments} parcela(s) e ${booklets} fiado(s)/carnê(s). ${activeCharges} cobrança(s) ativa(s) no provedor.${animals}`
}
