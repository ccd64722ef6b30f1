/** What a conversation is read and written with. It comes with the first conversation, not with the chat's door. */
export { ChatInput, type ChatInputProps } from './chat-input'
export { ChatPreview, type ChatPreviewProps } from './chat-preview'
export { EmptyPreview, type EmptyPreviewProps } from './empty-preview'
export { openSelectModelDialog, type SelectModelOptions, StopButton, switchModel } from './model-sheet'
export { ChatPreviewController, type Selection } from './preview-controller'
export { SelectModeToolbar } from './select-mode-toolbar'
export { openVoiceRecord } from './voice-record'
