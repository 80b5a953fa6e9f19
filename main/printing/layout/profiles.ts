/**
 * Lists the printers that the layout knows, each with a label for people, a column width for
 * either roll and the kind of page it prints on. The keys are the profile names that settings may
 * hold, and the layout picks one width by paper.
 */
type Entry = { label: string; width80: number; width58: number; page: 'roll' | 'a4' | 'letter' }

/**
 * An entry that names only its first width keeps 44 mm for narrow paper.
 */
const roll = (label: string, width80 = 68, width58 = 44): Entry => ({ label, width80, width58, page: 'roll' })

/** Known printers with the column that each prints whole, in mm on 80 and on 58 mm paper. */
export const profiles = {
  engworks_pmf_80: roll('Engworks / CIS PMF — driver Windows'),
  auto_safe: roll('Automático seguro'),
  leopardo_promax_80: roll('Leopardo ProMax 80 mm — ESC/POS econômico', 72),
  aiyin_80: roll('Aiyin 80 mm — área protegida'),
  aiyin_58: roll('Aiyin 58 mm — área protegida'),
  kapbom_80: roll('Kapbom 80 mm — ESC/POS gráfico'),
  kapbom_58: roll('Kapbom 58 mm — ESC/POS gráfico'),
  wkdv_8360_80: roll('WKDV-8360 PRE 80 mm — área universal protegida', 64),
  ta_tp610l_80: roll('TA-TP610L 80 mm — raster monocromático pelo driver', 64),
  epson_tm_t81_80: roll('Epson TM-T81 / M226E — driver gráfico protegido', 64),
  epson_tm_80: roll('Epson TM 80 mm — modo gráfico'),
  epson_tm_58: roll('Epson TM 58 mm — modo gráfico'),
  bematech_mp2500_80: roll('Bematech MP-2500 TH — bobina 80 mm', 72),
  bematech_mp4200_80: roll('Bematech MP-4200 TH — bobina 80 mm'),
  bematech_i9_80: roll('Elgin/Bematech i9 — bobina 80 mm protegida', 64),
  generic_80: roll('Térmica genérica 80 mm'),
  generic_58: roll('Térmica genérica 58 mm'),
  system_a4: { label: 'Impressora comum / digital A4', width80: 76, width58: 48, page: 'a4' },
  system_letter: { label: 'Impressora comum Carta', width80: 76, width58: 48, page: 'letter' },
  custom: roll('Personalizado'),
} satisfies Record<string, Entry>

/**
 * Derived from the table, so a new entry extends the type by itself; satisfies checks the entries
 * without losing their exact keys.
 */
export type Profile = keyof typeof profiles
