import { defaultQuickBars } from '../../company/quick-actions'
import { company, computer } from '../kinds'

/** The company's, each written by an operation of its own. */
export const companyRecords = {
  /** As older versions called them. */
  trade_name: company.text(),
  company_trade_name: company.text(),
  cnpj: company.text(),
  phone: company.text(),
  company_whatsapp: company.text(),

  onboarding_completed: company.text(),
  company_code: company.text(''),
  company_profile_completed_at: company.text(),
  company_profile_source: company.text(),
  company_profile_updated_at: computer.text(),
  company_whatsapp_confirmed_at: company.text(),
  active_business_model: company.text('market'),
  business_model: computer.text(),
  business_vertical: computer.text(),

  work_shift_schedule_configured: company.text(),
  work_shift_schedule_json: company.json(),
  work_shifts_json: company.json(),
  default_work_shift: company.text(),
  sale_team_performance_v373: company.json(),

  pdv_shortcuts_json: company.json(),
  pdv_quick_actions_json: company.json(JSON.stringify(defaultQuickBars.retail)),
  pos_display_preferences_v3: company.json(),
  /** What a product's buyers may add to its price. */
  'pos_product_surcharge_*': company.json(),
  /** The shop's own words for its messages; without them the program writes its usual ones. */
  'whatsapp_template_*': company.text(),
  /** Whether anything goes out in the company's name: "used", "unused" or "never"; empty until the cloud said so. */
  company_whatsapp_standing: computer.text(''),
  whatsapp_accounts_reminders_enabled: computer.off,
  whatsapp_finance_owner_phone: computer.text(''),
  /** Label models that were saved at the Host. */
  label_profiles_v368: company.json(),

  /** For which kinds of vehicles a parts shop has a catalog. */
  autoparts_vehicle_types_json: company.json(),
  autoparts_vehicle_types_configured: company.text(),
  /** The cloud does not know the latest choice yet. */
  autoparts_vehicle_types_waiting: computer.hidden(),
  /** Where the public table of vehicle prices answers, without a slash at the end. */
  vehicle_price_table_url: computer.hidden('https://parallelum.com.br'),

  credit_late_interest_enabled: company.choice('0', '1'),
  credit_late_interest_rate: company.number(0, 0, 100, 3),
  credit_late_interest_mode: company.choice('monthly', 'daily'),
  credit_late_interest_grace_days: company.number(0, 0, 365),
  credit_late_interest_apply_existing: company.choice('0', '1'),
  credit_late_interest_activated_on: company.text(''),
}
