/*
 * Maps an error or message to advice in Portuguese. fiscalRejectionMessage brings the value to a
 * text, walks the rules from the top with a lower-cased copy, and answers with the guidance of the
 * first match. Guidance is either a fixed sentence or a function that receives the text in its
 * original case, to quote it or to pick a detail from it. A text that no rule knows is handed back
 * unchanged.
 */
import { textOf } from '../fields'

/*
 * What went wrong with a fiscal document, as somebody in a shop can act on it. The tax office answers in codes and half
 * sentences; the first rule that fits speaks, the narrow ones before the broad.
 */

type Rule = [pattern: RegExp, guidance: string | ((said: string) => string)]

/** With the technical text behind it, for whoever is called to help. */
const detailed =
  (guidance: string) =>
  (said: string): string =>
    `${guidance} Detalhe: ${said}`

/**
 * Ignores case because it receives the original text, not the lower-cased copy. '[nItem:3]' gives
 * '3'; without an item number the result is undefined and the message leaves the item out.
 */
const itemOf = (said: string) => /nItem\s*[:=]\s*(\d+)/i.exec(said)?.[1]

/**
 * Patterns are tested on lower-cased text, so a capital letter in one would never match. Classes
 * such as [aã] accept words with and without their accents, and \b keeps 704 from matching inside
 * 7040. Position is part of each rule: "NCM inexistente" also fits the product rule, and "SEFAZ
 * ainda não confirmou" also fits the last one, which takes any mention of the SEFAZ. Moving those
 * broad rules up would hide the specific advice. The patterns carry no g flag, so repeated tests
 * keep no position between calls.
 */
const rules: Rule[] = [
  [
    /\b704\b|data.hora de emiss[aã]o muito atrasada/,
    'A SEFAZ rejeitou o horário de emissão (704). Consulte a chave desta venda antes de reprocessar. O sistema não altera a data de um XML já assinado.',
  ],
  [
    /\b882\b|gtin.*prefixo|prefixo.*gtin/,
    'Código de barras/GTIN rejeitado (882). Confira o item indicado no erro técnico e corrija o código real do produto antes de tentar novamente.',
  ],
  [/prazo de reenvio.*expirou/, said => said],
  [
    /sefaz ainda n[aã]o confirmou|aguardando confirma[cç][aã]o fiscal|mesma chave.*consultad|chave j[aá] est[aá] sendo consultada/,
    'Aguardando confirmação fiscal. A venda e o pagamento estão salvos; a mesma chave será consultada. Não registre nem cobre esta venda novamente.',
  ],
  [
    /\b778\b|ncm inexistente/,
    said =>
      `NCM rejeitado pela SEFAZ (778)${itemOf(said) ? ` no item ${itemOf(said)}` : ''}. Confira o NCM no cadastro do produto. Se esse campo estiver vazio, confira o NCM padrão da Central Fiscal. Salve a correção e tente novamente somente esta venda.`,
  ],
  [
    /there is no active transaction/,
    'Registro criado antes da correção R75.1 da VPS. Não gere nova numeração: consulte/reprocesse somente a mesma chave já salva.',
  ],
  [
    /nota n[ãa]o solicitada|sem essa escolha a venda [ée] sempre n[ãa]o fiscal|marque[^.]*cpf\/cnpj na nota/,
    'Esta venda antiga não solicitou documento fiscal. Ela foi retirada automaticamente da fila; a venda continua salva normalmente.',
  ],
  [
    /duplicidade de nf-?e|rejei[cç][aã]o:?\s*(?:204|539)|cstat\s*(?:204|539)|nota não autorizada:?\s*539|\b539\b/,
    'A SEFAZ confirmou que este número já pertence a outra chave. A venda continua preservada. Um cupom autorizado de outra venda não resolve esta pendência; use Reprocessar uma vez somente neste registro.',
  ],
  [
    /consumo indevido|rejei[cç][aã]o:\s*656|\b656\b/,
    'A SEFAZ bloqueou temporariamente novas solicitações por repetição. O PDV pausou todas as emissões fiscais. Aguarde o horário indicado, corrija a rejeição original e envie somente uma nota de teste.',
  ],
  [
    /rejei[cç][aã]o:?\s*464|cstat\s*[:=]?\s*464|c[oó]digo de hash no qr-?code difere|hash no qr-?code diverge/,
    'O ID CSC e o código CSC não correspondem. Copie os dois da mesma linha no portal da SEFAZ e confirme se pertencem ao ambiente atual. Depois salve e reprocesse somente esta nota.',
  ],
  [
    /\b245\b|n[ãa]o est[áa] habilitado para nfc-e|cnpj emitente n[ãa]o cadastrado/,
    detailed(
      'A SEFAZ não reconheceu o CNPJ/IE para NFC-e no ambiente usado. Configure CSC e ID separados para homologação e produção.',
    ),
  ],
  [
    /\bvdesc\b/,
    detailed(
      'Falha na geração do desconto no XML. Atualize o emissor fiscal e reprocesse somente este documento; a venda permanece salva.',
    ),
  ],
  [
    /element[^\r\n]*\bcep\b|\bcep\b[^\r\n]*pattern/,
    detailed(
      'CEP fiscal inválido. Digite exatamente os 8 dígitos; o sistema não adiciona zero automaticamente. Salve os dados da empresa novamente.',
    ),
  ],
  [
    /emiss[aã]o real bloqueada|em homolog[aã][cç][aã]o, use somente o teste fiscal|altere a central fiscal para produ[cç][aã]o/,
    'Venda real preservada sem emissão: a Central Fiscal está em homologação. Use os botões de teste da Central Fiscal para homologar; para vendas reais, altere conscientemente para Produção depois dos testes.',
  ],
  [
    /host alterou o modo fiscal|modo fiscal (?:deste caixa|desatualizado)|sincronize o caixa|sincronizar (?:este )?caixa|stateavailability[^}]*blocked/,
    'A configuração fiscal deste caixa foi atualizada. Clique em Tentar novamente nesta mesma venda; o pagamento e o certificado A1 continuam salvos.',
  ],
  [
    /(?:certific|pfx|p12)[^\n]{0,180}(?:inv[aá]lid|senha incorreta|n[aã]o configur|ausent|expir|vencid|n[aã]o pertence)|senha[^\n]{0,80}(?:certific|pfx|p12)[^\n]{0,80}incorret/,
    detailed('Certificado A1 inválido ou senha incorreta. Reenvie o A1 na aba Empresa e certificado.'),
  ],
  [/csc|id token|token.*nfce/, detailed('CSC da NFC-e ausente ou rejeitado. Confira ID do CSC, código e ambiente.')],
  [
    /ncm|cest|cfop|csosn|cst|origem|tribut|unidade|\bcean\b|c[oó]digo de barras/,
    detailed('Dados fiscais do produto inválidos. Confira NCM, CFOP, CSOSN/CST, origem e unidade.'),
  ],
  [
    /cnpj|inscri[cç][aã]o estadual|endere[cç]o|munic[ií]pio|regime/,
    detailed('Cadastro da empresa incompleto. Confira CNPJ, IE, endereço, município, UF e regime tributário.'),
  ],
  [
    /timeout|network|fetch|econn|indispon|fora do ar|sefaz/,
    detailed('Serviço fiscal ou internet indisponível. A venda fica salva na fila automática.'),
  ],
]

export function fiscalRejectionMessage(value: unknown): string {
  // An Error speaks through its message, and an empty text is replaced before the search, so the
  // result is never empty.
  const said = textOf(value instanceof Error ? value.message : value) || 'Falha fiscal não informada.'
  // Lower-casing serves the search alone; said keeps its case for whatever is shown.
  const guidance = rules.find(([pattern]) => pattern.test(said.toLowerCase()))?.[1]
  if (!guidance) return said
  // A function gets the full text: 'Certificado A1 vencido' returns behind "Detalhe:" with its
  // capitals, and an expired resend deadline returns as its own guidance.
  return typeof guidance === 'string' ? guidance : guidance(said)
}
