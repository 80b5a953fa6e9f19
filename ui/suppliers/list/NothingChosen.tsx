/*
 * Fills a section with a heading, a hint and one menu entry for each road handed in. The caller's
 * list decides the menu: with an empty one the fieldset is left out altogether, and only heading
 * and hint remain.
 */
import { MenuEntry, type MenuEntryProps } from '../../shell/kit/choices/MenuEntry'
import { Head } from '../../shell/kit/figures/Head'

/**
 * The label is also the React key, so two roads in one list need different labels.
 */
export type Road = Pick<MenuEntryProps, 'icon' | 'small' | 'disabled'> & { label: string; onPress(): void }

/** As long as nothing stands in the column: the other roads on which an invoice comes in. */
export const NothingChosen = ({ roads }: { roads: readonly Road[] }) => (
  <section className="aside" aria-label="Fornecedor ou nota">
    <Head
      above="COMPRAS E FORNECIMENTO"
      title="Fornecedores / Notas"
      below="Central completa para fornecedores, XMLs, criação de produtos, entrada segura no estoque e histórico das notas."
    />
    {roads.length > 0 && (
      <fieldset className="menu" aria-label="Outras entradas">
        {roads.map(({ label, onPress, ...road }) => (
          <MenuEntry key={label} {...road} onClick={onPress}>
            {label}
          </MenuEntry>
        ))}
      </fieldset>
    )}
    <p className="quiet">O fornecedor ou a nota que você escolher aparece aqui, com o próximo passo.</p>
  </section>
)
