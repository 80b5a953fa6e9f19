import { type TenantColors, tenantColorFields } from '../../../common/company/tenant-colors'

export type PalettePreset = { name: string; colors: TenantColors }

const preset = (name: string, ...colors: [string, string, string, string, string, string]): PalettePreset => ({
  name,
  colors: Object.fromEntries(tenantColorFields.map(({ key }, at) => [key, colors[at]])) as TenantColors,
})

/** Primary, payments, highlights, background, panels, menu. */
export const palettePresets: readonly PalettePreset[] = [
  preset('Oceano', '#075bff', '#00875f', '#f59e0b', '#f3f8fc', '#ffffff', '#ffffff'),
  preset('Floresta', '#047857', '#2563eb', '#e8a317', '#f2f7f3', '#ffffff', '#ecf4ef'),
  preset('Violeta', '#6d28d9', '#0e7490', '#db2777', '#f6f3fc', '#ffffff', '#f0eafb'),
  preset('Terracota', '#c2410c', '#166534', '#b45309', '#fff7ed', '#ffffff', '#fff1e5'),
  preset('Grafite', '#93c5fd', '#6ee7b7', '#fcd34d', '#111827', '#1f2937', '#172033'),
  preset('Neutro', '#334155', '#0f766e', '#7c3aed', '#f4f4f5', '#ffffff', '#f8fafc'),
]
