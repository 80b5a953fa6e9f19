import type { ComponentProps } from 'react'
import { Field } from '../../../shell/kit/fields/Field'

type Rule = { label: string; full?: boolean; 'data-document'?: true } & ComponentProps<'input'>

/** The company's data as both onboarding forms ask for them. Only a person who must can leave a field empty. */
const companyFields = {
  company_name: { label: 'Nome fantasia', required: true, placeholder: 'Ex.: Mercado Central' },
  company_legal_name: { label: 'Razão social (opcional)', placeholder: 'Nome jurídico da empresa' },
  company_document: {
    label: 'CPF/CNPJ',
    required: true,
    'data-document': true,
    placeholder: 'Com ou sem pontuação',
  },
  company_phone: { label: 'WhatsApp com DDD', required: true, type: 'tel', placeholder: '(11) 99999-9999' },
  company_email: { label: 'E-mail da empresa', required: true, type: 'email', placeholder: 'contato@empresa.com.br' },
  company_address: { label: 'Endereço', full: true, required: true, placeholder: 'Rua, número e bairro' },
  company_city: { label: 'Cidade', required: true },
  company_state: { label: 'UF', required: true, maxLength: 2, placeholder: 'SP' },
  company_zip: { label: 'CEP', required: true, inputMode: 'numeric', maxLength: 9, placeholder: '00000-000' },
} as const satisfies Record<string, Rule>

export type CompanyFieldName = keyof typeof companyFields

export function CompanyField({ name, value }: { name: CompanyFieldName; value: string }) {
  const { label, full, ...input }: Rule = companyFields[name]
  return (
    <Field label={label} full={full}>
      <input className="input" name={name} defaultValue={value} {...input} />
    </Field>
  )
}
