import { CloudUpload, Phone } from 'lucide-react'
import { useState } from 'react'
import { digitsOf } from '../../../../common/text'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Field } from '../../../shell/kit/fields/Field'
import { useAction } from '../../../shell/request'
import { finishStep, OnboardingStep, type StepProps } from './OnboardingStep'
import { phoneWhileTyped } from './phone'

/** The number by which the company is reached. */
export function CompanyWhatsAppScreen({ operator, onDone, onAccountLogout }: StepProps) {
  const complete = useAction('operator:complete-company-whatsapp', answer => finishStep(answer, onDone))
  const [phone, setPhone] = useState(() => phoneWhileTyped(operator.companyProfile.phone))
  const { length } = digitsOf(phone)
  const valid = length >= 10 && length <= 13

  return (
    <OnboardingStep
      above="DADO OBRIGATÓRIO APÓS O PIN ADMINISTRATIVO"
      title="Confirme o WhatsApp da empresa"
      text="Esse número será salvo neste computador e enviado ao Cloud para aparecer na ficha do cliente, suporte, cobranças e compartilhamentos."
      aside={
        <SecureNote icon={CloudUpload} title="Sincronização automática com o Cloud">
          Com internet, o envio acontece agora. Sem internet, o dado fica salvo e entra na fila para a próxima
          sincronização.
        </SecureNote>
      }
      footer="Somente proprietário ou administrador pode confirmar este número."
      busy={complete.busy && 'Salvando e sincronizando...'}
      error={complete.error}
      submit="Salvar WhatsApp e continuar"
      submitDisabled={!valid}
      logoutLabel="Sair da conta"
      onSubmit={() => complete({ company_phone: phone })}
      onAccountLogout={onAccountLogout}
    >
      <div className="fields">
        <Field label="WhatsApp da empresa com DDD" full>
          <span className="input large">
            <Icon of={Phone} />
            <input
              name="company_phone"
              type="tel"
              inputMode="tel"
              required
              placeholder="(11) 99999-9999"
              value={phone}
              onChange={event => setPhone(phoneWhileTyped(event.target.value))}
            />
            <small className="quiet">{valid ? '✓' : `${length}/10`}</small>
          </span>
        </Field>
      </div>
    </OnboardingStep>
  )
}
