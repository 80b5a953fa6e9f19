/*
 * Offers the switches that turn a computer into a dedicated till, and explains how to leave that
 * mode; it keeps no state and does no locking itself.
 */
import { Head } from '../../shell/kit/figures/Head'
import { SwitchSetting } from '../form/fields'
import { Remark } from '../form/Remark'

/** A computer that is nothing but a till. */
export function KioskMode() {
  // The name of each switch is the key of its setting, while title and hint are only wording.
  // Texts can therefore change freely, but another name would point the switch at a different
  // setting.
  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="Modo caixa bloqueado"
          below="O aplicativo abre em janela padrão do Windows. Ative somente em um computador exclusivo de caixa."
        />
      </div>
      <SwitchSetting
        name="kiosk_default"
        title="Abrir automaticamente em modo caixa"
        hint="Desativado por padrão para manter minimizar, maximizar e fechar do Windows funcionando."
      />
      <SwitchSetting
        name="kiosk_strict"
        title="Bloqueio estrito do aplicativo"
        hint="Bloqueia Alt+F4, recarregar, DevTools, minimizar e fechar sem PIN administrativo."
      />
      <SwitchSetting
        name="crash_recovery_enabled"
        title="Recuperação automática após travamento"
        hint="Recarrega a interface e volta para a venda quando houver caixa aberto."
      />
      <Remark title="Saída protegida.">
        Use “Liberar computador” no topo e informe o PIN do proprietário. A tecla Windows e telas do próprio sistema
        operacional só podem ser bloqueadas 100% com o Acesso Atribuído/Shell Launcher do Windows.
      </Remark>
    </section>
  )
}
