/*
 * Shows a menu of links to other screens, with the till in the footer. Nothing is loaded or kept
 * here: `areas` is a fixed table, and its rows are drawn in the order in which they stand, each as
 * one link with an icon, a title and a line of text. A further area needs only a further row.
 */
import {
  ChartNoAxesColumn,
  ClipboardList,
  FileText,
  Landmark,
  type LucideIcon,
  Package,
  ShoppingCart,
  Truck,
  Undo2,
  Wallet,
} from 'lucide-react'
import { Link } from 'react-router'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { OpenTill } from '../../../../ui/shell/layout/OpenTill'

// biome-ignore format: a table is read line by line.
const areas: readonly [route: string, LucideIcon, title: string, text: string][] = [
  ['/produtos', Package, 'Peças e serviços', 'Cadastro técnico, fotos, aplicações, equivalências, kits, custos, preços e fiscal.'],
  ['/reposicao', ClipboardList, 'Estoque e reposição', 'Estoque mínimo, lista automática, seleção, impressão e envio ao administrador.'],
  ['/fornecedores', Truck, 'Compras e fornecedores', 'Fornecedores por produto, XML de NF-e, custos, pedidos e histórico de compras.'],
  ['/orcamentos?autopecas=1', FileText, 'Orçamentos e pedidos', 'Veículo, validade, reserva, PDF, WhatsApp, aprovação e conversão em venda.'],
  ['/devolucoes', Undo2, 'Trocas e devoluções', 'Localizar venda, devolução total/parcial, motivo, crédito e retorno ao estoque.'],
  ['/fiscal', Landmark, 'Fiscal', 'NFC-e, NF-e, devolução, contingência, XML, DANFE e documentos por empresa.'],
  ['/financeiro', Wallet, 'Financeiro', 'Contas, fluxo de caixa, conciliação, taxas, comissão, DRE e lucro real.'],
  ['/relatorios', ChartNoAxesColumn, 'Relatórios gerais', 'Vendas, lucro, fornecedores, operadores, pagamentos, curva ABC e fechamento.'],
  ['/pdv-autopecas', ShoppingCart, 'Frente de caixa', 'Busca por veículo, placa, OEM, equivalentes, estoque/localização e checkout parcial.'],
]

/** The screens that a shop for car parts shares with every other one. */
export function OperationsTab() {
  // The route is also the React key, so no two rows may share one. It reaches the router as
  // written, query included: "/orcamentos?autopecas=1" is the address QuotesTab links to as well,
  // so a change to it has to be made in both places. The icons stand in the table as components,
  // not as drawn elements; Icon draws them here.
  return (
    <main className="split">
      <div className="work parts-areas">
        <Head title="Operação completa da Autopeças" />
        <nav className="menu" aria-label="Áreas da operação">
          {areas.map(([route, icon, title, text]) => (
            <Link key={route} to={route}>
              <Icon of={icon} />
              <span className="two">
                {title}
                <small>{text}</small>
              </span>
            </Link>
          ))}
        </nav>
      </div>
      <footer>
        <OpenTill />
      </footer>
    </main>
  )
}
