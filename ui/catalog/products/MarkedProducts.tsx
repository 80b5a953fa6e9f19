/*
 * Draws the side column for a selection of several products. It keeps no state of its own: status,
 * duplication, publishing and deletion go straight to `actions`, while the box setting, labels and
 * clearing go back to the parent through callbacks. The name of the action in progress, read from
 * `actions.running`, both disables the entries and decides which of them shows its waiting text.
 */
import { Archive, ArchiveRestore, Copy, Package, PackageOpen, Store, Tags, Trash2, X } from 'lucide-react'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Head } from '../../shell/kit/figures/Head'
import type { ProductActions } from './tools/use-product-actions'

/** All that can be done to the marked products together. */
export function MarkedProducts({
  count,
  actions,
  onBoxes,
  onLabels,
  onClear,
}: {
  count: number
  actions: ProductActions
  /**
   * True asks for the sale of box and loose content, false for the unit alone. Nothing is changed
   * from here; the parent answers by opening a dialog.
   */
  onBoxes(enable: boolean): void
  onLabels(): void
  onClear(): void
}) {
  const { running } = actions
  // One flag serves all entries, clearing included, so the selection cannot be emptied from here
  // nor a second action begun while one is still running.
  const disabled = !!running
  // With `running` at 'activate', the first entry reads 'Ativando...' and the second, whose name
  // differs, stays 'Desativar'. Entries that don't pass through here keep a fixed text and are
  // merely disabled.
  const label = (action: string, words: string, meanwhile: string) => (running === action ? meanwhile : words)
  return (
    <section className="aside" aria-label="Produtos marcados">
      <Head title={`${count} selecionado(s)`} below="A seleção continua ao trocar de página ou de filtro." />
      <div className="menu">
        <MenuEntry icon={ArchiveRestore} disabled={disabled} onClick={() => actions.changeStatus('activate')}>
          {label('activate', 'Ativar', 'Ativando...')}
        </MenuEntry>
        <MenuEntry icon={Archive} disabled={disabled} onClick={() => actions.changeStatus('deactivate')}>
          {label('deactivate', 'Desativar', 'Desativando...')}
        </MenuEntry>
        <MenuEntry icon={Copy} disabled={disabled} onClick={() => actions.duplicate()}>
          {label('duplicate', 'Duplicar', 'Duplicando...')}
        </MenuEntry>
        <MenuEntry
          icon={PackageOpen}
          disabled={disabled}
          title="Configurar os selecionados para vender a embalagem fechada ou o conteúdo avulso"
          onClick={() => onBoxes(true)}
        >
          Caixa + avulso
        </MenuEntry>
        <MenuEntry
          icon={Package}
          disabled={disabled}
          title="Desativar a pergunta de fracionamento nos produtos selecionados"
          onClick={() => onBoxes(false)}
        >
          Somente unidade
        </MenuEntry>
        <MenuEntry
          icon={Store}
          disabled={disabled}
          title="Mostrar os produtos selecionados no catálogo online"
          onClick={() => actions.publish(true)}
        >
          Publicar no catálogo
        </MenuEntry>
        <MenuEntry
          icon={Store}
          disabled={disabled}
          title="Ocultar os produtos selecionados do catálogo online"
          onClick={() => actions.publish(false)}
        >
          Retirar do catálogo
        </MenuEntry>
        <MenuEntry icon={Tags} disabled={disabled} onClick={onLabels}>
          Etiquetas
        </MenuEntry>
        <MenuEntry icon={X} disabled={disabled} onClick={onClear}>
          Limpar seleção
        </MenuEntry>
      </div>
      <div className="menu last">
        <MenuEntry icon={Trash2} className="loss" disabled={disabled} onClick={() => actions.askDeletion()}>
          Excluir selecionados
        </MenuEntry>
      </div>
    </section>
  )
}
