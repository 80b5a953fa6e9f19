import { company, computer } from '../kinds'

/** Taxes and fiscal documents, as somebody sets them up. */
export const fiscalSettings = {
  operation_mode: computer.text('non_fiscal'),
  fiscal_provider: computer.text('quorvo_php'),
  fiscal_document_type: computer.text('nfce'),
  fiscal_customer_document_mode: computer.text('optional'),
  fiscal_auto_connect: computer.on,
  /** An empty one leaves the decision to `fiscal_auto_issue`. */
  fiscal_issue_mode: company.choice('automatic', 'ask'),
  fiscal_auto_issue: computer.on,
  fiscal_api_url: computer.text(''),

  default_tax_rate: company.number(0, 0, undefined, 2),
  default_ncm: company.text(),
  default_cfop: company.text('5102'),
  default_cfop_same_state_own: company.text('5101'),
  default_cfop_same_state_third_party: company.text('5102'),
  default_cfop_other_state_own: company.text('6101'),
  default_cfop_other_state_third_party: company.text('6102'),
  default_csosn: company.text('102'),
  default_cst: company.text('00'),
  default_origin: company.text('0'),
  default_unit: company.text('UN'),
  default_merchandise_source: company.choice('third_party', 'own'),

  default_service_list_code: company.text(),
  default_municipal_service_code: company.text(),
  default_service_cnae: company.text(),
  default_iss_rate: company.text(),
  default_iss_withheld: company.text(),
}
