/** The screens of the account, its credits and the settings. */
import type { Screens } from '../ui'

export const ACCOUNT_SCREENS = {
  '/login': { title: '', load: async () => (await import('./sign-in')).SignInScreen },
  '/signup': { title: '', load: async () => (await import('./sign-in')).SignupScreen },
  '/retrieve-password': {
    title: '重置密码',
    load: async () => (await import('./sign-in')).RetrievePasswordScreen,
  },
  '/signin-or-signup': {
    title: '验证账号',
    load: async () => (await import('./sign-in')).SigninOrSignupScreen,
  },
  '/bind-phone': { title: '绑定手机', load: async () => (await import('./sign-in')).BindPhoneScreen },
  '/user/change-password': {
    title: '修改密码',
    load: async () => (await import('./sign-in')).ChangePasswordScreen,
  },
  '/user/destroy': { title: '删除账号', load: async () => (await import('./settings')).DestroyAccountScreen },
  '/setting/account-security': {
    title: '账号设置',
    load: async () => (await import('./settings')).AccountSecurityScreen,
  },
  '/setting/app-setting': {
    title: '关于软件',
    load: async () => (await import('./settings')).AppSettingScreen,
  },
  '/setting/background-selector': {
    title: '背景图',
    load: async () => (await import('./settings')).BackgroundSelectorScreen,
  },
  '/setting/openai-custom': {
    title: 'OpenAI Setting',
    load: async () => (await import('./settings')).OpenAISettingScreen,
  },
  '/setting/custom-home-models': {
    title: '常用模型',
    load: async () => (await import('./settings')).CustomHomeModelsPage,
  },
  '/setting/user-api-keys': {
    title: 'API Keys',
    load: async () => (await import('./settings')).UserAPIKeysScreen,
  },
  '/payment': { title: '购买积分', load: async () => (await import('./credits')).PaymentScreen },
  '/quota-details': { title: '充值记录', load: async () => (await import('./credits')).PaymentHistoryScreen },
  '/quota-usage-statistics': {
    title: '使用明细',
    load: async () => (await import('./credits')).QuotaUsageStatisticsScreen,
  },
  '/quota-usage-daily-details': {
    title: '使用明细',
    load: async () => (await import('./credits')).QuotaUsageDetailScreen,
  },
  '/free-statistics': {
    title: '免费畅享额度',
    load: async () => (await import('./credits')).FreeStatisticsPage,
  },
  '/notifications': { title: '通知', load: async () => (await import('./news')).NotificationScreen },
  '/article': { title: '文章', load: async () => (await import('./news')).ArticleScreen },
  '/diagnosis': { title: '故障诊断', load: async () => (await import('./settings')).DiagnosisScreen },
} satisfies Partial<Screens>
