import { Store } from 'lucide-react'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Head } from '../../../shell/kit/figures/Head'
import { useAction } from '../../../shell/request'
import { CompanyField, type CompanyFieldName } from './company-fields'
import { finishStep, OnboardingStep, type StepProps } from './OnboardingStep'

/** Asks only for what the company's record lacks. */
export function CompanyProfileCompletionScreen({ operator, onDone, onAccountLogout }: StepProps) {
  const complete = useAction('operator:complete-company-profile', answer => finishStep(answer, onDone))
  const { companyProfile: known, missingCompanyFields: missing } = operator
  const values: Partial<Record<CompanyFieldName, string>> = {
    company_name: known.companyName,
    company_document: known.companyDocument,
    company_phone: known.phone,
    company_email: known.email,
    company_address: known.address,
    company_city: known.city,
    company_state: known.state,
    company_zip: known.zip,
  }
  const asked = (Object.keys(values) as CompanyFieldName[]).filter(name => missing.includes(name))

  return (
    <OnboardingStep
      above="CADASTRO PROTEGIDO PELO PIN ADMINISTRATIVO"
      title="Complete os dados que faltam"
      text="Encontramos campos incompletos no cadastro da empresa. Preencha somente o que falta; todos os dados já existentes serão preservados."
      aside={
        <SecureNote icon={Store} title={`${missing.length} campo(s) para completar`}>
          O WhatsApp será enviado ao Cloud e ficará disponível no painel administrativo.
        </SecureNote>
      }
      footer="Somente o proprietário ou administrador pode concluir esta etapa."
      busy={complete.busy && 'Salvando e sincronizando...'}
      error={complete.error}
      submit="Salvar dados e abrir o PDV"
      onSubmit={fields => complete(Object.fromEntries(fields) as Record<string, string>)}
      onAccountLogout={onAccountLogout}
    >
      <fieldset className="fields">
        <Head
          title="Dados obrigatórios da empresa"
          below="Esses dados identificam o comércio em comprovantes, suporte, cobranças e sincronização."
        />
        {asked.map(name => (
          <CompanyField key={name} name={name} value={values[name] ?? ''} />
        ))}
      </fieldset>
    </OnboardingStep>
  )
}
