export { ChannelAddPage, ChannelEditPage } from './channel-form'
export { ChannelsPage } from './channels-page'
