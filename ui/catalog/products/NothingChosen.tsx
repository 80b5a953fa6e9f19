/*
 * Fills the side column with an introduction when there is no product to show. The `fashion` flag
 * chooses between two headings and adds a short list of working steps for clothing; whatever the
 * parent passes as children comes after that and before the closing hint, in both cases.
 */
import type { ReactNode } from 'react'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { EmptyState } from '../../shell/kit/lists/EmptyState'

/**
 * Each pair is a name and its explanation. The name is also the React key of its line, so two
 * steps must not share one. `as const` keeps the pairs as fixed tuples, which lets the map below
 * take them apart with exact types.
 */
const fashionSteps = [
  ['Grade profissional', 'Tamanho e cor por peça'],
  ['Fotos individuais', 'Por cor ou variação'],
  ['Custo e preço', 'Margem por variação'],
  ['Relatórios de moda', 'Coleções, cores e tamanhos'],
] as const

/** What the screen is for, as long as no product stands in the column. */
export function NothingChosen({ fashion, children }: { fashion: boolean; children: ReactNode }) {
  return (
    <section className="aside" aria-label="Produto escolhido">
      {fashion ? (
        <Head
          above="VESTIVAL • GESTÃO DE VESTUÁRIO"
          title="Peças e coleções"
          below="Cadastre a peça, monte a grade e controle foto, custo, preço e estoque por tamanho e cor."
        />
      ) : (
        <Head
          above="CADASTRO SIMPLES E COMPLETO"
          title="Produtos"
          below="Cadastre, encontre e edite produtos sem sair desta tela."
        />
      )}
      {fashion && (
        <section>
          <small className="two">
            FLUXO VESTIVAL
            <span className="quiet">Peça → grade → fotos → estoque → venda</span>
          </small>
          <dl className="bill">
            {fashionSteps.map(([name, text]) => (
              <Line key={name} name={name}>
                <small className="quiet">{text}</small>
              </Line>
            ))}
          </dl>
        </section>
      )}
      {children}
      <EmptyState title="" text="O produto escolhido na lista aparece aqui, com o que se pode fazer com ele." />
    </section>
  )
}
