/** The settings with which the chat reaches a service of the user's own. */
export const OWN_SERVICE = {
  isOn: 'openai-self-hosted',
  address: 'openai-url',
  key: 'openai-token',
  organization: 'openai-organization',
} as const
