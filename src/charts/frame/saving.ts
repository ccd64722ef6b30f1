/** What the pages of open notes say when a note was saved, and ask when it was not. */
import type { SaveOutcome } from '../../notes'
import { ACCENT_COLOR, DialogTool, navigator, showSuccessMessage } from '../../ui'

/** For `NoteSaver`. */
export function reportSave(outcome: SaveOutcome, message: string): void {
  if (outcome === 'signedOut') void DialogTool.unloginAlertDialog()
  else showSuccessMessage(message)
}

/** Asks before something is lost; the page closes when the user wants that. */
export function askToLeave(title: string, content: string, stayText = '先去保存排盘'): void {
  DialogTool.showConfrimDialog(title, close => close(), {
    content,
    confirmText: stayText,
    confirmColor: ACCENT_COLOR,
    cancelText: '确定不保存',
    cancelColor: 'var(--red)',
    callback_cancel: close => {
      close()
      navigator.pop()
    },
  })
}
