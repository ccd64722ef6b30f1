/** The screens of the account, its credits and the settings. */
import { coming, type Screens } from '../ui'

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
  '/setting/background-selector': coming('背景图'),
  '/setting/openai-custom': coming('自定义服务'),
  '/setting/custom-home-models': coming('常用模型'),
  '/setting/user-api-keys': coming('API 密钥'),
  '/payment': { title: '购买积分', load: async () => (await import('./credits')).PaymentScreen },
  '/quota-details': coming('充值记录'),
  '/quota-usage-statistics': coming('使用统计'),
  '/quota-usage-daily-details': coming('使用明细'),
  '/free-statistics': coming('免费额度'),
  '/notifications': coming('通知'),
  '/article': { title: '文章', load: async () => (await import('./news')).ArticleScreen },
  '/diagnosis': coming('故障诊断'),
} satisfies Partial<Screens>
