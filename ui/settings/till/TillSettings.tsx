/*
 * Puts the till page together: fixed remarks on the selling screen, the company-wide look, and a
 * pointer to the equipment screen. The pointer is the one conditional part, drawn when
 * `useScreenOpen` answers yes for `/equipamentos`. The look loads and saves itself inside
 * `CompanyDisplay`, so this component holds no settings and passes nothing down to it.
 */
import { Head } from '../../shell/kit/figures/Head'
import { useScreenOpen } from '../../shell/layout/shell'
import { Remark } from '../form/Remark'
import { ScreenLink } from '../form/ScreenLink'
import { CompanyDisplay } from './CompanyDisplay'

/** The selling screen, and where the equipment around it is set up. */
export function TillSettings() {
  // Asked for the same path the link below leads to; change both together, or the link may show
  // for a screen that is not open.
  const equipment = useScreenOpen('/equipamentos')
  return (
    <>
      <section className="settings">
        <div className="wide">
          <Head
            title="Frente de caixa única"
            below="Modelo profissional para mercado, loja, farmácia, padaria e comércio em geral."
          />
        </div>
        <Remark title="Modelo caixa ativado.">
          Busca por código, barras ou nome, atalhos de produtos, cupom, pagamentos, fiscal e impressão em uma única tela
          responsiva.
        </Remark>
        <Remark title="Operação somente PDV.">
          Venda de balcão, mesas e comandas usam o mesmo catálogo, estoque, caixa e emissão fiscal.
        </Remark>
      </section>
      <CompanyDisplay />
      {equipment && (
        <section>
          <Head
            title="Equipamentos separados das configurações"
            below="Impressora, balança, gaveta e leitor agora ficam em uma única central, sem campos repetidos."
          />
          <ul className="bill">
            {['Impressora e cupom', 'Balança e etiquetas', 'Gaveta automática', 'Leitor de código'].map(item => (
              <li key={item}>{item}</li>
            ))}
          </ul>
          <p>
            <ScreenLink to="/equipamentos">Abrir Central de Equipamentos</ScreenLink>
          </p>
        </section>
      )}
    </>
  )
}
