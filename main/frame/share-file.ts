import { messageOf } from './failure'
import { state } from './state'

export type CopiedFile = { clipboard: 'file' | 'path'; warning: string }

/** Copies a file, so that it can be pasted into a chat; where that fails, the clipboard holds its path. */
export async function copyReportFileForSharing(path: string): Promise<CopiedFile> {
  state.desktop.copyText(path)
  try {
    await state.desktop.copyFile(path)
    return { clipboard: 'file', warning: '' }
  } catch (error) {
    return { clipboard: 'path', warning: messageOf(error) }
  }
}
