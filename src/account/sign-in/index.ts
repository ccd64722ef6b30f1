/** The door of the pages on which a user signs in, signs up, binds a phone or sets a new password. */
export { BindPhoneScreen } from './bind-phone-screen'
export { ChangePasswordScreen } from './change-password-screen'
export { RetrievePasswordScreen } from './retrieve-password-screen'
export { SignInScreen } from './sign-in-screen'
export { SigninOrSignupScreen } from './signin-or-signup-screen'
export { SignupScreen } from './signup-screen'
