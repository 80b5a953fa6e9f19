/** What the shop's own messages say until it writes its own words; each name in braces becomes a value. */
export const usualTexts = {
  sale: `🧾 *COMPROVANTE DE VENDA — {empresa}*

🛍️ *Venda:* #{venda}
📅 *Data:* {data}
👤 *Cliente:* {cliente}

*Itens:*
{itens}

*Pagamento:* {pagamento}
💰 *Total:* *{total}*
{fiscal}

Obrigado pela preferência! 🙏`,

  credit_sale: `🧾 *NOVO FIADO — {empresa}*

Olá, {cliente}! Sua compra foi registrada com segurança.

🛍️ *Venda:* #{venda}
📅 *Data:* {data}

*Itens:*
{itens}

💰 *Total do crediário:* *{total}*
📆 *Parcelas:*
{parcelas}

*Saldo em aberto:* {saldo}
{observacao}

Obrigado pela preferência! 🙏`,

  credit_reminder: `🔔 *LEMBRETE DE FIADO — {empresa}*

Olá, {cliente}!

A parcela *{parcela_atual}* da venda *#{venda}* {situacao_vencimento} em *{vencimento}*.
💰 *Valor em aberto:* *{valor_parcela}*

*Itens da compra:*
{itens}

*Parcelas:*
{parcelas}

*Saldo total:* {saldo}
{observacao}

Podemos combinar o pagamento?`,

  credit_paid: `✅ *PAGAMENTO RECEBIDO — {empresa}*

Olá, {cliente}! Seu pagamento foi registrado com sucesso.

🧾 *Recibo:* {recibo}
🛍️ *Venda:* #{venda}
📌 *Parcela:* {parcela_atual}
📅 *Data:* {data}
💳 *Forma:* {pagamento}
💰 *Valor recebido:* *{valor_pago}*

*Saldo restante:* {saldo}
{parcelas}
{observacao}

Obrigado! Guarde esta mensagem como comprovante. 🙏`,

  report: `📊 *RELATÓRIO — {empresa}*

*{titulo}*
📅 Período: {periodo}

O PDF foi preparado e está pronto para envio.`,

  catalog_order: `🛒 *PEDIDO RECEBIDO — {empresa}*

🔢 *Pedido:* #{pedido}
👤 *Cliente:* {cliente}
📅 *Data:* {data}

*Itens:*
{itens}

💳 *Pagamento:* {pagamento}
🚚 *Entrega/retirada:* {entrega}
💰 *Total:* *{total}*
{observacao}`,

  quote: `📋 *ORÇAMENTO — {empresa}*

Olá, {cliente}! Segue o orçamento *{documento}*.
💰 *Total:* *{total}*
📅 *Validade:* {vencimento}

PDF: {link}

Podemos continuar a negociação?`,
} as const

/**
 * The union of the keys above, from 'sale' to 'quote', so a new text widens the type by itself and
 * renaming a key shows up wherever the old name is still used. They are not the event names of the
 * queue: a new store-credit sale is 'credit_sale' here and 'credit_created' there. A plain string
 * has to be narrowed to this type before it can pick a text. The type covers the keys only: a
 * misspelt name in braces inside a text is still a valid string and passes the compiler.
 */
export type TemplateKey = keyof typeof usualTexts
