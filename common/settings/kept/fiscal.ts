import { company, computer } from '../kinds'

/** What the fiscal configuration says and how far it is. Some of it counts as unknown until its row exists. */
export const fiscalRecords = {
  fiscal_enabled: computer.text(),
  fiscal_environment: computer.choice('homologation', 'production'),
  fiscal_training_mode: computer.on,
  device_fiscal_environment: computer.choice('inherit', 'production', 'homologation'),
  device_fiscal_mode_selected: computer.text(),
  fiscal_mode_revision: computer.text('0'),
  fiscal_mode_updated_at: computer.text(''),
  fiscal_mode_prerequisites: computer.json('{}'),
  fiscal_mode_ready: computer.off,
  fiscal_production_ready: computer.text(),
  fiscal_readiness_reason: computer.text(),
  fiscal_readiness_checked_at: computer.text(),
  fiscal_last_auto_status: computer.text(),
  fiscal_last_auto_status_at: computer.text(),
  fiscal_document_model: computer.text(),
  fiscal_api_token: computer.secret(''),

  nfe_enabled: company.text(),
  nfce_enabled: company.text(),
  nfce_csc_id_production: company.text(),
  nfce_csc_id_homologation: company.text(),
  nfce_csc_configured_production: company.text(),
  nfce_csc_configured_homologation: company.text(),
  secure_nfce_csc_production: computer.hidden(),
  secure_nfce_csc_homologation: computer.hidden(),

  nfse_enabled: company.text(),
  nfse_provider_mode: company.text(),
  nfse_api_url: computer.text(),
  nfse_api_token: computer.secret(),
  nfse_series: company.text(),
  nfse_number: company.text(),
  nfse_require_recipient_document: company.text(),
}
