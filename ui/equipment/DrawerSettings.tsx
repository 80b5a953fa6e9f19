import { SelectField, SwitchSetting, TextField } from '../settings/form/fields'
import { useForm } from '../settings/form/form'
import { Remark } from '../settings/form/Remark'
import { Head } from '../shell/kit/figures/Head'
import { Tag } from '../shell/kit/figures/Tag'

/** The drawer for cash: it hangs on a receipt printer, which opens it. */
export function DrawerSettings() {
  const { text } = useForm()
  const on = text('drawer_enabled') === '1'
  const printer = text('printer_name')
  return (
    <section>
      <Head title="Gaveta de dinheiro" below="Configure a gaveta ligada à impressora térmica ou diretamente pela rede.">
        <Tag type={on ? 'success' : undefined}>{on ? 'Ativada' : 'Desativada'}</Tag>
      </Head>
      <div className="settings">
        <SwitchSetting
          name="drawer_enabled"
          title="Ativar gaveta automática"
          hint="A gaveta precisa ser compatível com ESC/POS e normalmente fica conectada à impressora."
        />
        <SwitchSetting
          name="drawer_auto_cash"
          title="Abrir automaticamente somente quando o pagamento entra na gaveta"
          hint="Dinheiro e outras formas marcadas para afetar o caixa físico."
        />
      </div>
      <div className="fields drawer-fields">
        <SelectField
          name="drawer_method"
          label="Conexão"
          usually="windows_share"
          options={[
            ['windows_share', 'Pela impressora no Windows'],
            ['network', 'Impressora de rede por IP'],
          ]}
        />
        <SelectField
          name="drawer_pulse_pin"
          label="Pino da gaveta"
          usually="0"
          options={[
            ['0', 'Pino 2 (padrão)'],
            ['1', 'Pino 5'],
          ]}
        />
        {text('drawer_method') === 'network' ? (
          <>
            <TextField name="drawer_host" label="IP da impressora" placeholder="192.168.0.50" />
            <TextField
              name="drawer_port"
              label="Porta"
              inputMode="numeric"
              clean={typed => typed.replace(/\D/g, '').slice(0, 5)}
              otherwise="9100"
            />
          </>
        ) : (
          <TextField
            wide
            name="drawer_share"
            label="Impressora da gaveta no Windows"
            placeholder={printer || 'Deixe vazio para usar a impressora térmica selecionada'}
            hint={`Pode deixar vazio para usar “${printer || 'Impressora padrão do Windows'}”. Só informe \\\\PC-CAIXA\\IMPRESSORA quando ela estiver compartilhada em outro computador.`}
          />
        )}
      </div>
      <Remark title="Teste primeiro a impressora.">
        A abertura da gaveta depende do cabo, da porta e do perfil ESC/POS da impressora.
      </Remark>
    </section>
  )
}
