export type ReturnsDialogProps = {
  onClose(): void
  /** Something has changed; the message says what. */
  onDone(message: string): void
}
