import { firstTenantColors } from '../../company/tenant-colors'
import { company, computer } from '../kinds'

/** The shop's sign and colours. Every open screen takes over a change at once. */
export const brandSettings = {
  tenant_trade_name: company.text(''),
  tenant_logo_url: company.text(''),
  tenant_favicon_url: company.text(''),
  tenant_receipt_message: company.text(''),
  tenant_primary_color: company.color(firstTenantColors.tenant_primary_color),
  tenant_secondary_color: company.color(firstTenantColors.tenant_secondary_color),
  tenant_accent_color: company.color(firstTenantColors.tenant_accent_color),
  tenant_surface_color: company.color(firstTenantColors.tenant_surface_color),
  tenant_panel_color: company.color(firstTenantColors.tenant_panel_color),
  tenant_menu_color: company.color(firstTenantColors.tenant_menu_color),

  pdv_display_name: company.text(''),
  pdv_theme_mode: company.choice('soft', 'clean', 'contrast'),
  pdv_interface_density: company.choice('comfortable', 'compact'),
  pdv_corner_style: company.choice('rounded', 'soft', 'square'),
  pdv_logo_scale: computer.choice('medium', 'small', 'large'),
  pdv_watermark_opacity: company.number(10, 5, 24),
  pdv_show_watermark: company.on,
  pdv_show_socials: company.on,

  social_whatsapp: company.text(''),
  social_instagram: company.text(''),
  social_facebook: company.text(''),
  social_tiktok: company.text(''),
  social_website: company.text(''),

  cloud_brand_name: computer.text('QuorvoOnline'),
  cloud_brand_tagline: computer.text('Seu comércio funcionando mesmo quando a internet cai.'),
  cloud_site_url: computer.text(''),
}
