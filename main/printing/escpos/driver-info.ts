/*
 * Sorts an installed printer by pattern matches on its names, and answers with capability flags,
 * one kind and one warning. The patterns first give independent flags, several of which may be
 * true at once, and broader flags are then derived from them. Two ordered tables finally turn the
 * flags into the kind and the warning, where the first true flag wins.
 */
import { printers } from '../../../common/printing/printer-names'
import type { DriverInfo } from '../types'

const makers = /xprinter|gprinter|rongta|zjiang|hprt|knup/i
/**
 * Has no boundary after the number, so XP-80C matches here as well as XP-80.
 */
const numbered = /(pos|printer|xp|rp)[-_ ]?(58|80)/i
/** "XP-80C" is a maker's own model, "XP-80" anybody's. */
const numberedAlone = new RegExp(`${numbered.source}\\b`, 'i')
const genericThermal = /thermal\s*receipt\s*printer/i
const thermal =
  /ae[-_ ]?240|kapbom|aiyin|ayin|thermal|t[eé]rmic|cupom|receipt|elgin|bematech|daruma|sweda|tanca|nonus|diebold/i

/**
 * Order decides: a TM-T81 can carry epsonTmT81, epson and escPosThermal together, so the narrow
 * flags must stand first, or it would be called a plain epson_tm.
 */
const kinds: [flag: keyof DriverInfo, kind: string][] = [
  ['engworksPmf', 'engworks_pmf'],
  ['leopardo', 'leopardo_promax'],
  ['genericText', 'generic_text'],
  ['taTp610l', 'ta_tp610l_thermal'],
  ['bematechI9', 'bematech_i9'],
  ['kapbom', 'kapbom_thermal'],
  ['wkdv', 'wkdv_8360_thermal'],
  ['epsonTmT81', 'epson_tm_t81'],
  ['epson', 'epson_tm'],
  ['escPosThermal', 'escpos_thermal'],
]

/**
 * Also read from the top, but apart from the kinds: epson has a kind and no warning of its own, so
 * a later match such as escPosThermal supplies the text.
 */
const warnings: [flag: keyof DriverInfo, warning: string][] = [
  [
    'engworksPmf',
    'Engworks/CIS PMF reconhecida. Use o driver gráfico específico PMF do Windows. Comandos ESC/POS genéricos ficam desativados neste destino.',
  ],
  [
    'taTp610l',
    'TA-TP610L reconhecida. O PDV enviará uma imagem monocromática em pixels físicos pelo driver do Windows para impedir bobina branca ou cupom pela metade.',
  ],
  [
    'epsonTmT81',
    'Epson TM-T81/M226E reconhecida. O PDV usará o driver do Windows com página do tamanho exato do cupom e largura centralizada de 64 mm, evitando bobina longa, papel branco ou cupom cortado.',
  ],
  [
    'leopardo',
    'Leopardo ProMax reconhecida. No USB/Windows o PDV usará sempre o driver instalado; ESC/POS direto fica reservado para rede ou serial.',
  ],
  [
    'genericText',
    'O driver “Generic / Text Only” não imprime imagens, QR Code nem acentos corretamente. O PDV ativou o modo texto compatível; para o cupom completo, instale o driver próprio desta impressora.',
  ],
  [
    'bematechI9',
    'Elgin/Bematech i9 reconhecida. O PDV aplicará automaticamente a área protegida de 64 mm na bobina de 80 mm para não cortar valores e datas.',
  ],
  ['kapbom', 'Kapbom reconhecida. No USB/Windows o PDV usará sempre o driver instalado e a largura segura da bobina.'],
  [
    'wkdv',
    'WKDV-8360 PRE reconhecida como 80 mm. O driver do Windows receberá uma área universal protegida para não cortar as laterais do comprovante.',
  ],
  [
    'escPosThermal',
    'Impressora térmica reconhecida. No USB/Windows o PDV usará sempre o driver instalado, igual ao teste do sistema.',
  ],
]

/** What an installed printer is, by all its names together. */
export function printerDriverInfo(printer: { name?: string; displayName?: string; description?: string }): DriverInfo {
  const names = [printer.name, printer.displayName, printer.description].filter(Boolean).join(' ')
  const is = (pattern: RegExp) => pattern.test(names)
  const own = {
    engworksPmf: is(printers.pmf),
    genericText: is(printers.textOnly),
    epson: is(printers.epson),
    epsonTmT81: is(printers.epsonTmT81),
    leopardo: is(printers.leopardo),
    kapbom: is(printers.kapbom),
    wkdv: is(printers.wkdv),
    taTp610l: is(printers.taTp610l),
    bematechMp4200: is(printers.mp4200),
    bematechI9: is(printers.i9),
  }
  const { epson, leopardo, kapbom, wkdv, taTp610l, bematechI9, bematechMp4200 } = own
  // A generic name that no model in the list claims. POS-80 qualifies and gets pixelRasterCompat;
  // XP-80C fails at the word boundary and does not.
  const unnamed =
    (is(genericThermal) || is(numberedAlone) || is(makers)) &&
    !(epson || leopardo || kapbom || wkdv || bematechI9 || bematechMp4200)
  // The loose number pattern is enough here, so XP-80C counts as thermal although it is not
  // unnamed.
  const escPosThermal = is(thermal) || is(makers) || is(numbered) || epson || leopardo || wkdv || bematechI9 || taTp610l
  const info = {
    ...own,
    escPosThermal,
    pixelRasterCompat: leopardo || taTp610l || unnamed,
    rawEscPos: escPosThermal && !own.genericText,
    preferWindowsGraphics: own.epsonTmT81 || own.engworksPmf,
    kind: 'graphical',
    warning: '',
  }
  // Looks the flags up in info, not in own, because escPosThermal is derived. With no flag set,
  // the kind stays graphical and the warning empty.
  return {
    ...info,
    kind: kinds.find(([flag]) => info[flag])?.[1] ?? info.kind,
    warning: warnings.find(([flag]) => info[flag])?.[1] ?? '',
  }
}
