/** What the page reads when it asks for an operation that this program does not have. */
export const unansweredMessage = 'Esta função ainda não existe nesta versão do programa.'
