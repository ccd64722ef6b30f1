/** The door of the settings tab and of the pages that it leads to. */
export { AccountSecurityScreen } from './account-security-screen'
export { AppSettingScreen } from './app-setting-screen'
export { DestroyAccountScreen } from './destroy-account-screen'
export { SettingScreen, type SettingScreenProps } from './setting-screen'
