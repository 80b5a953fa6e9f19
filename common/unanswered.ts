/** What the page reads when it asks for an operation that this program does not have. */
export const unansweredMessage = 'Esta função ainda não existe nesta versão do programa.'

/** What it reads when the way to the program broke while it waited: the work may be done. */
export const interruptedMessage = 'A ligação com o programa foi interrompida.'
