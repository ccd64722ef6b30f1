/** One article that the operator of the AI service has written. Its links are a stranger's: they open, and never act. */
import { instantText, provided } from '../../base'
import { SettingRepository } from '../../local'
import { AiApi } from '../../servers'
import { BackgroundContainer, LoadedView, openLink, Page, useLoaded } from '../../ui'
import { Markdown } from '../../ui/markdown'
import styles from './article-screen.module.css'

export function ArticleScreen({ id }: { readonly id: number }) {
  const { data, failure, reload } = useLoaded(() => AiApi.article(id), [id])
  return (
    <Page title={data?.title} withCross>
      <BackgroundContainer setting={provided(SettingRepository)} enabled maxWidth={1000}>
        <LoadedView data={data} failure={failure} onRetry={reload}>
          {({ author, createdAt, content }) => (
            <article className={styles.card}>
              <div className={styles.origin}>
                <span>Author: {author ?? 'Admin'}</span>
                {createdAt !== null && <time>{instantText(createdAt, { withTime: true })}</time>}
              </div>
              <Markdown data={content} onUrlTap={target => void openLink(target)} />
            </article>
          )}
        </LoadedView>
      </BackgroundContainer>
    </Page>
  )
}
