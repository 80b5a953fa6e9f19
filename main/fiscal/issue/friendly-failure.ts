/*
 * Turns a fiscal failure into a title and an action for the till, keeping the technical words
 * beside them. The message loses the shop's own prefix and is folded for matching. Then the first
 * table of rules is tried, next the check for the parties' data, and last the broader second
 * table. Within a table the first rule that applies wins, so the order of the entries is part of
 * the logic.
 */
import { type Fields, textOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { messageOf } from '../../frame/failure'
import { fiscalPartyFailure } from '../readiness/issuer'
import { fiscalSettings } from '../settings'
import {
  fiscalErrorIsTransient,
  isFiscalConsumptionError,
  isFiscalModeRevisionMismatch,
  isFiscalNumberingConflict,
} from '../texts'

/** A failure for the person at the till: what happened, what to do, and the words in which it came. */
export type FriendlyFailure = { title: string; action: string; raw: string }

/**
 * What a rule may look at: patterns test the folded text, the helpers from texts take the raw
 * words, and the mode check needs the error itself.
 */
type Given = {
  error: unknown
  raw: string
  /** The raw reason in small letters without accents. */
  text: string
  /**
   * In small letters, and empty when neither the caller nor the error names a type.
   */
  documentType: string
  label: string
}
/**
 * The title is a function where it has to name the kind of document.
 */
type Rule = [applies: (given: Given) => boolean, title: string | ((given: Given) => string), action: string]

/**
 * Takes an Error or any other value. A type given by the caller goes before one carried by the
 * error.
 */
export function friendlyFiscalFailure(error: unknown, documentType = ''): FriendlyFailure {
  const message = (error instanceof Error ? messageOf(error) : textOf(error)).trim() || 'Falha fiscal não informada.'
  // A message that is nothing but the prefix would leave no words at all, so it is then kept
  // whole.
  const raw = message.replace(ownPrefix, '').trim() || message
  // Only an Error is searched for a type of its own; a plain string has none to give.
  const { documentType: own, document_type } = (error instanceof Error ? error : {}) as Fields
  const type = (documentType || textOf(own) || textOf(document_type)).toLowerCase()
  const label = labels[type] ?? 'nota fiscal'
  const given = { error, raw, text: foldSearchText(raw), documentType: type, label }
  // For 'Rejeicao 729 - produto' the search ends here at the rule for 729, and the product rule of
  // the second table never sees it.
  const found = rulesBeforeParties.find(([applies]) => applies(given))
  if (!found) {
    // Asked only when no specific rule applied. 'CPF do destinatário inválido' fits neither
    // table's particular patterns and gets its title from here.
    const party = fiscalPartyFailure(raw)
    if (party) return { title: party.title, action: party.action, raw }
  }
  // The last rule of the second table applies to everything, so find cannot come back empty and
  // the ! holds.
  const [, title, action] = found ?? rulesAfterParties.find(([applies]) => applies(given))!
  return { title: typeof title === 'string' ? title : title(given), action, raw }
}

/**
 * Runs on the message before accents are folded, hence the letter pairs. It is anchored at the
 * start, so the same words further on stay.
 */
const ownPrefix =
  /^\s*venda registrada, (aguardando corre[çc][ãa]o fiscal|mas ainda n[ãa]o conclu[íi]da fiscalmente):\s*/i

/**
 * Keys are in small letters, as the type is lowered before the lookup; an unknown type is called
 * 'nota fiscal'.
 */
const labels: Record<string, string> = { nfce: 'NFC-e modelo 65', nfe: 'NF-e modelo 55', nfse: 'NFS-e' }

/**
 * The text tested is folded, so a pattern with accents or capitals would never match. Patterns
 * must not carry the g flag either: test would then remember its position from one failure to the
 * next.
 */
const says =
  (pattern: RegExp) =>
  ({ text }: Given) =>
    pattern.test(text)

/**
 * Gives the source of a pattern, not a RegExp, so that it can be joined with others; hence the
 * doubled backslash. rejection(729) fits both 'rejeicao 729' and 'rejeicao: 729'.
 */
const rejection = (...numbers: number[]) => `rejeicao:?\\s*(${numbers.join('|')})`

/**
 * Shared by two rules: the first takes it for an NFS-e, the next for any other type, where such a
 * demand is out of place. The word boundaries matter, since 'emissao' contains 'iss'.
 */
const aboutService = /\b(nfs-?e|iss|issqn|dps|tomador)\b|inscricao municipal|lista de servicos|codigo municipal/

/**
 * The gaps exclude full stops and are limited in length, so both halves must stand close together
 * in one sentence. Word stems cover the endings: 'certificado a1 invalido ou nao confirmado' fits
 * through 'invalid'.
 */
const certificate = new RegExp(
  [
    'certificado a1[^.]{0,100}(invalid|inacessivel|nao configurad|ausente|expirad|vencid|senha incorret)',
    'senha[^.]{0,60}certific[^.]{0,60}(incorret|invalid)',
    '(pfx|p12)[^.]{0,80}(invalid|corrompid|senha)',
    'private key[^.]{0,80}(missing|invalid|inaccessible)',
    'chave privada[^.]{0,80}(ausente|invalid|inacessivel)',
  ].join('|'),
)

/**
 * Reads the settings at each call, so a changed state counts for the next failure without a
 * restart.
 */
const inSantaCatarina = () => fiscalSettings().company.state.trim().toUpperCase() === 'SC'

/** The first that applies: a rejection's own number comes before the words around it. */
const rulesBeforeParties: Rule[] = [
  [
    says(/^(?=.*xnome).*(maxlength|maximum|limite|length)/s),
    'O nome enviado no XML excedeu o limite de 60 caracteres.',
    'O gerador fiscal precisa usar o nome no tamanho permitido. Após a atualização, use Reemitir NFC-e nesta venda; não refaça o pagamento nem a venda.',
  ],
  [
    says(new RegExp(`${rejection(729)}|nfc-?e com informacao da ie do destinatario`)),
    'A NFC-e incluiu a inscrição estadual do cliente (729).',
    'O emissor foi corrigido para omitir esse campo na NFC-e, preservando o cadastro do cliente. Reemita somente a nota; não refaça a venda.',
  ],
  [
    says(new RegExp(`${rejection(296)}|certificado assinatura.*acesso.*lcr`, 's')),
    'A SEFAZ não conseguiu consultar a lista de revogação do certificado (296).',
    'Aguarde a disponibilidade da consulta e tente Reemitir somente esta nota. Se persistir, confira o serviço da certificadora; não substitua o certificado sem diagnóstico.',
  ],
  [
    ({ error }) => isFiscalModeRevisionMismatch(error),
    'O modo fiscal mudou durante esta emissão.',
    'O PDV sincronizou novamente a configuração do Host. Reemita somente esta NFC-e; a venda e o pagamento continuam salvos.',
  ],
  [
    says(
      new RegExp(`${rejection(464)}|cstat\\s*[:=]?\\s*464|codigo de hash no qr-?code difere|hash no qr-?code diverge`),
    ),
    'O ID e o código CSC da NFC-e não correspondem.',
    'Na SEFAZ, use o identificador e o código CSC da mesma linha e do mesmo ambiente da emissão. Salve a Central Fiscal e reprocesse somente esta nota; não repita antes de corrigir o par.',
  ],
  [
    says(certificate),
    'Certificado A1 inválido ou inacessível.',
    'Abra Fiscal → Empresa e certificado, envie o arquivo A1 novamente e confirme a senha.',
  ],
  [
    ({ raw }) => isFiscalNumberingConflict(raw),
    'Conflito de numeração na SEFAZ.',
    'A venda foi preservada. Reprocesse somente esta nota; o mesmo emissor será mantido e cada avanço exige um novo 539 confirmado pela SEFAZ.',
  ],
  [
    says(/\bcsc\b|id (do )?csc|id token|token.*nfc-?e/s),
    'CSC da NFC-e não configurado ou rejeitado.',
    'Confira o ID do CSC, o código CSC e se as credenciais pertencem ao mesmo ambiente da emissão.',
  ],
  [
    ({ raw }) => isFiscalConsumptionError(raw),
    'A SEFAZ bloqueou o emissor por consumo indevido.',
    'O PDV interrompeu as tentativas automáticas. Aguarde o bloqueio terminar, corrija a rejeição original e teste somente uma nota.',
  ],
  [
    says(new RegExp(`${rejection(882)}|\\bgtin\\b.*prefixo invalido`, 's')),
    'O prefixo do GTIN do produto foi rejeitado pela SEFAZ (882).',
    'Confira o código de barras da embalagem no item indicado. Corrija o cadastro com o GTIN oficial; use SEM GTIN somente se o produto realmente não possuir GTIN. Depois reprocesse apenas esta nota, sem refazer a venda ou o pagamento.',
  ],
  [
    says(/cean|\bgtin\b|codigo de barras|\b611\b/),
    'Código de barras fiscal inválido.',
    'O PDV envia SEM GTIN quando o cadastro não contém um EAN/GTIN válido. Corrija o código oficial do produto e reprocesse somente a nota pendente.',
  ],
  [
    says(/biblioteca ?nfephp|nfephp.*(composer|diagnostico)|composer.*nfephp/s),
    'O motor fiscal do Cloud/VPS não está pronto.',
    'No servidor, confirme o NFePHP e a infraestrutura fiscal Cloud/VPS e execute novamente o diagnóstico da Central Fiscal antes de testar outra nota.',
  ],
  [
    ({ text, documentType }) => documentType === 'nfse' && aboutService.test(text),
    'A NFS-e precisa de ajuste nos dados municipais ou no conector.',
    'Revise inscrição municipal, código IBGE, item da lista de serviços, código municipal, CNAE, ISS e dados do tomador.',
  ],
  [
    ({ text }) => aboutService.test(text),
    ({ label }) => `O servidor devolveu uma exigência de serviço para a ${label}.`,
    'Sincronize novamente a Central Fiscal e confirme que esta venda usa somente NFC-e 65 ou NF-e 55. Inscrição municipal, ISS e código de serviço não devem bloquear uma venda apenas de mercadorias.',
  ],
  [
    ({ text, documentType }) =>
      documentType === 'nfce' &&
      /paf-nfc-?e|credenciamento|autorizacao.*paf|nao esta habilitado|nao credenciado|cstat.*245|\b245\b/s.test(text) &&
      inSantaCatarina(),
    'O estabelecimento de Santa Catarina ainda não está habilitado para esta NFC-e.',
    'Confira no SAT o TTD 707 e a Autorização de Uso de PAF-NFC-e vinculando o desenvolvedor ao estabelecimento. Depois confira o CSC do mesmo ambiente e aguarde a atualização da SVRS antes de testar novamente.',
  ],
  [
    says(/paf-nfc-?e|credenciamento.*(sat|sef)|autorizacao.*paf/s),
    'A autorização do emissor para Santa Catarina precisa ser conferida.',
    'Confira no ambiente fiscal de Santa Catarina o credenciamento e a autorização vinculados ao estabelecimento e à versão do PAF-NFC-e.',
  ],
]

/**
 * These patterns are broad: words such as 'produto' or 'sefaz' turn up in many messages, so they
 * are tried only after the specific rules and the parties. 'Rejeição: 778 - NCM inexistente' stops
 * at the product rule, while 'Rejeição: 999' passes on to the general refusal. The rule that is
 * always true must stay last, or those below it would never be reached and without it some
 * failures would have no title.
 */
const rulesAfterParties: Rule[] = [
  [
    says(/ncm|cest|cfop|csosn|\bcst\b|origem|unidade|tribut|produto/),
    'Há dados fiscais inválidos em um produto da venda.',
    'Abra os produtos da venda e corrija NCM, CEST quando aplicável, CFOP, CSOSN/CST, origem e unidade. O NCM deve corresponder à mercadoria realmente vendida.',
  ],
  [
    says(/homologacao|ambiente.*producao|producao.*bloquead/s),
    ({ label }) => `A ${label} não está liberada no ambiente atual.`,
    'Confirme se a Central Fiscal está em produção, com as credenciais de produção, e execute o teste de prontidão antes de uma nova tentativa.',
  ],
  [
    ({ raw }) => fiscalErrorIsTransient(raw),
    'Serviço fiscal temporariamente indisponível.',
    'A venda foi preservada e a nota continuará na fila automática. Confira internet, Cloud e disponibilidade da SEFAZ.',
  ],
  [
    says(/rejeicao|\bcstat\b|\bxmotivo\b|sefaz/),
    'A SEFAZ não autorizou o documento.',
    'Veja o motivo técnico completo abaixo, corrija exatamente o campo indicado e depois tente novamente somente essa nota.',
  ],
  [
    () => true,
    ({ label }) => `Não foi possível emitir a ${label}.`,
    'Abra a Central Fiscal, execute os testes e confira o detalhe técnico completo abaixo.',
  ],
]
