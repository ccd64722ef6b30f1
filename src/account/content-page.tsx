/** A page of the account's credits, keys and notices: on a wide screen its content stands in the middle. */
import { provided } from '../base'
import { SettingRepository } from '../local'
import { BackgroundContainer, Page, type PageProps } from '../ui'

export function ContentPage({ children, ...page }: PageProps) {
  return (
    <Page {...page}>
      <BackgroundContainer setting={provided(SettingRepository)} enabled={false} maxWidth={1000}>
        {children}
      </BackgroundContainer>
    </Page>
  )
}
