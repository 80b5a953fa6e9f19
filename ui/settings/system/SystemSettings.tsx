/*
 * Lays out the system area of the settings: updates and backups as sections of their own, then
 * receipts, support, low stock, expiry and reminders. The named fields take their values from the
 * shared settings form, so this component holds no state. It asks the shell which screens are open
 * to the user and leaves out parts that belong to a closed one. Apart from that it acts directly
 * only once, by opening the account portal.
 */
import { WhatsappSupportButton } from '../../help/support/WhatsappSupportButton'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { useScreenOpen } from '../../shell/layout/shell'
import { NumberSetting, SelectSetting, SwitchSetting } from '../form/fields'
import { useForm } from '../form/form'
import { Remark } from '../form/Remark'
import { ScreenLink } from '../form/ScreenLink'
import { BackupSettingsSection } from './backups/BackupSettingsSection'
import { Updates } from './Updates'

/**
 * Stands outside the component because it uses nothing from a render. The promise is not awaited
 * by the button, so the catch turns a rejection into a notice; otherwise it would go unhandled and
 * the click would seem to do nothing.
 */
const openPortal = () =>
  rendererApi
    .invoke('account:open-portal')
    .catch(failure => notify(errorMessage(failure, 'Não foi possível abrir o portal.'), 'error'))

/** What runs by itself: updates, receipts, and what the shop is reminded of. */
export function SystemSettings() {
  // Read here for one derived value: the usual choice for fiscal_issue_mode comes from a second
  // setting, fiscal_auto_issue. The text '1' gives 'automatic'; any other text, such as '0' or an
  // empty one, gives 'ask', so automatic issuing needs an explicit '1'.
  const form = useForm()
  // Decides whether the section that leads to the fiscal screen is drawn. The choice of how
  // receipts are issued stands outside this condition and remains visible when the screen is
  // closed. The three checks are hooks, so they must run on each render and in the same order:
  // call them up here and test their results in the markup, not the other way round.
  const fiscal = useScreenOpen('/fiscal')
  // Covers the switch for reminder notices. The expiry fields in the same section do not depend on
  // it.
  const reminders = useScreenOpen('/lembretes')
  // The whole tutorials section hangs on this, heading included, so no empty block is left behind
  // when the screen is closed.
  const tutorials = useScreenOpen('/tutoriais')
  return (
    <>
      <Updates />
      <BackupSettingsSection />

      <section className="settings">
        <div className="wide">
          <Head
            title="Cupom fiscal no fechamento"
            below="Defina uma vez como o caixa deve agir quando a Central Fiscal estiver em produção."
          />
        </div>
        <SelectSetting
          wide
          name="fiscal_issue_mode"
          title="Comportamento da emissão"
          usually={form.text('fiscal_auto_issue') === '1' ? 'automatic' : 'ask'}
          options={[
            ['automatic', 'Emitir automaticamente todas as vendas de mercadoria'],
            ['ask', 'Perguntar em cada venda'],
          ]}
        />
        <Remark title="Automático:">
          Em produção, emite NFC-e após o pagamento. Sem CPF/CNPJ, usa consumidor final e prioriza NFC-e.
        </Remark>
        <Remark title="Perguntar:">
          O operador escolhe se emite e depois decide entre sem CPF/CNPJ ou consumidor identificado.
        </Remark>
        <Remark title="Regra fiscal segura.">
          NFC-e modelo 65 é o único modelo de emissão. O CPF/CNPJ é opcional para consumidor final quando permitido pela
          SEFAZ.
        </Remark>
      </section>

      {fiscal && (
        <section>
          <Head
            title="Configuração fiscal centralizada"
            below="CNPJ, certificado A1, CSC, tributação, testes e documentos ficam somente na Central Fiscal."
          >
            <ScreenLink to="/fiscal">Abrir Central Fiscal</ScreenLink>
          </Head>
          <Remark title="Sem campos duplicados.">
            Use uma única tela para evitar salvar informações diferentes em Configurações e Fiscal.
          </Remark>
        </section>
      )}

      <section>
        <Head title="Suporte e identidade" below="Identidade da empresa, conta e suporte.">
          <span className="more">
            <WhatsappSupportButton />
            <Button onClick={openPortal}>Logo e dados da empresa no portal</Button>
          </span>
        </Head>
      </section>

      <section className="settings">
        <div className="wide">
          <Head
            title="Alerta de estoque baixo"
            below="Avise no dashboard e na tela de produtos quando unidade, quilo ou outra medida chegar ao limite."
          />
        </div>
        <SwitchSetting
          name="low_stock_alert_enabled"
          title="Ativar alertas automáticos"
          hint="O alerta pode ser marcado como visto ou resolvido com uma reposição registrada."
        />
        <NumberSetting
          name="low_stock_default_threshold"
          title="Limite padrão"
          hint="Usado somente quando o produto não possui mínimo próprio. Aceita unidade, kg, litro e outras frações."
        />
        <Remark title="Funciona com qualquer unidade.">
          UN, KG, G, L, ML, caixa, peça e outras unidades cadastradas no produto.
        </Remark>
      </section>

      <section className="settings">
        <div className="wide">
          <Head title="Validade, lotes e lembretes" below="Defina quando o sistema deve avisar sobre vencimentos." />
        </div>
        <NumberSetting wide name="expiry_alert_days" title="Avisar com antecedência (dias)" />
        <SwitchSetting
          name="expiry_notifications_enabled"
          title="Notificar produtos a vencer"
          hint="Exibe aviso no Windows e no dashboard."
        />
        {reminders && (
          <SwitchSetting
            name="reminder_notifications_enabled"
            title="Notificar lembretes"
            hint="Mostra o alerta na data e horário definidos."
          />
        )}
        <ScreenLink to="/lembretes">Abrir lembretes</ScreenLink>
      </section>

      {tutorials && (
        <section>
          <Head title="Tutoriais" below="Vídeos e artigos publicados pelo painel.">
            <ScreenLink to="/tutoriais">Abrir tutoriais</ScreenLink>
          </Head>
        </section>
      )}
    </>
  )
}
