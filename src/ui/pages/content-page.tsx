/** The plain page of the AI half: on a wide screen its content stands in the middle. */
import { provided } from '../../base'
import { SettingRepository } from '../../local'
import { BackgroundContainer } from '../look/background-container'
import { Page, type PageProps } from './page'

export function ContentPage({ children, ...page }: PageProps) {
  return (
    <Page {...page}>
      <BackgroundContainer setting={provided(SettingRepository)} enabled={false} maxWidth={1000}>
        {children}
      </BackgroundContainer>
    </Page>
  )
}
