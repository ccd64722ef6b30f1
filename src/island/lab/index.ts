/** Pages that no menu leads to: they are opened by their address. */
export { AvatarSelectorScreen } from './avatar-selector-screen'
export { CreativeModelScreen } from './creative-model-screen'
export { DrawboardScreen } from './drawboard-screen'
export { PromptScreen } from './prompt-screen'
export { UserCenterScreen } from './user-center-screen'
