/*
 * Renders the shop-wide sales and notice settings as a column of form fields, each bound to a
 * stored setting by its name. The component keeps no state of its own: it reads three settings
 * from the shared form as text and derives from them which words, fields and remarks appear. The
 * notice categories come from a table of name, title and hint, and one switch is drawn for each
 * row.
 */
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { NumberSetting, SwitchSetting } from '../form/fields'
import { useForm } from '../form/form'
import { Remark } from '../form/Remark'
import { ScreenLink } from '../form/ScreenLink'

/**
 * Each row is the setting's name, its title and its hint, and the rows appear on screen in this
 * order. The name also serves as the React key, so it must stay unique. `as const` keeps the names
 * as literal types instead of widening them to plain strings.
 */
const categories = [
  ['notification_failures_enabled', 'Falhas fiscais e de sincronização', 'Erros que exigem correção.'],
  [
    'notification_orders_enabled',
    'Vendas e movimentações do caixa',
    'Avisos importantes gerados pela operação do PDV.',
  ],
  ['notification_reminders_enabled', 'Lembretes', 'Validade, tarefas e compromissos próximos.'],
  ['notification_payable_enabled', 'Contas a pagar', 'Vencidas ou próximas do vencimento.'],
  ['notification_receivable_enabled', 'Contas a receber', 'Cobranças vencidas ou próximas.'],
  ['notification_stock_enabled', 'Estoque baixo', 'Itens abaixo do mínimo configurado.'],
] as const

/** What the whole shop sells by, and what it wants to be told. */
export function Notices() {
  const form = useForm()
  // Settings are compared as text. Anything but '0' counts as allowed, an empty text included, so
  // selling without stock is blocked by an explicit '0' alone. The title, the tag and data-policy
  // all follow this one value and so cannot contradict each other.
  const allowsNegative = form.text('stock_allow_negative_sale') !== '0'
  // Tables count as on unless the text is '0'. This brings in the field for seats per table and
  // the link to /comandas.
  const tables = form.text('tables_commands_enabled') !== '0'
  // The kitchen is tested the other way round and counts as on for '1' alone. With tables '0' and
  // kitchen empty, both are off and the remark about the paused restaurant appears; with both
  // texts empty, tables are on and it does not.
  const kitchen = form.text('restaurant_kitchen_enabled') === '1'
  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="PDV conectado e avisos"
          below="Frente de caixa, produtos, preços, estoque, financeiro, fiscal e relatórios."
        />
      </div>
      <div id="stock-policy" className="wide" data-policy={allowsNegative ? 'allows-negative' : 'blocks-negative'}>
        <SwitchSetting
          name="stock_allow_negative_sale"
          title={allowsNegative ? 'Permitir venda mesmo sem estoque' : 'Bloquear venda quando não houver estoque'}
          hint={
            <>
              <b>Regra única definida no Host</b> para venda normal, combos, mesas, comandas e checkout. Quando
              bloqueado, o produto continua visível no caixa, mas fica transparente e não entra no carrinho.
            </>
          }
          tag={<Tag>{allowsNegative ? 'VENDA LIBERADA' : 'ESTOQUE OBRIGATÓRIO'}</Tag>}
        />
      </div>
      <SwitchSetting
        name="operational_sync_enabled"
        title="Sincronizar vendas e estoque automaticamente"
        hint="Ligado por padrão. O computador continua funcionando offline."
      />
      <SwitchSetting
        name="notification_sound_enabled"
        title="Tocar som nas notificações importantes"
        hint="Desative para manter os avisos no sininho sem emitir som."
      />
      <NumberSetting
        wide
        name="product_default_margin_percent"
        title="Margem padrão sobre custo (%)"
        hint="A margem é aplicada quando você informa o custo. Produtos existentes podem ser atualizados em massa por categoria na tela Produtos."
      />
      <SwitchSetting
        name="tables_commands_enabled"
        title="Usar mesas e comandas"
        hint="Criação de mesas, horários, conferência e pagamentos parciais."
      />
      <SwitchSetting
        name="restaurant_kitchen_enabled"
        title="Usar cozinha / produção"
        hint="Envio e impressão dos pedidos para preparo. Pode funcionar com ou sem mesas."
      />
      {tables && (
        <NumberSetting
          wide
          name="tables_default_capacity"
          title="Lugares padrão por mesa"
          hint="Usado ao criar uma nova mesa ou comanda."
        />
      )}
      {categories.map(([name, title, hint]) => (
        <SwitchSetting key={name} name={name} title={title} hint={hint} />
      ))}
      {!tables && !kitchen && (
        <Remark title="Restaurante completo pausado neste computador.">O caixa vende como venda normal.</Remark>
      )}
      <Remark title="Operação integrada no PDV.">
        Venda normal e, quando ativados, mesas e cozinha compartilham produtos, estoque, caixa e emissão fiscal, sem
        duplicar a venda.
      </Remark>
      {tables && <ScreenLink to="/comandas">Abrir Mesas e comandas</ScreenLink>}
    </section>
  )
}
