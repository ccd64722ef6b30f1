/** A conversation outside all characters. Those of characters go on here, too, when the history opens them. */
import { useCallback, useMemo, useState } from 'react'
import { DAY } from '../../base'
import { Cache } from '../../local'
import { APIServer, type HomeModelV2, type Model, uniqueKey } from '../../servers'
import { type PathParameters, text, useLoaded } from '../../ui'
import { FREE_CHAT_ROOM, useConversation } from '../engine'
import { ConversationPage } from './conversation-page'
import { homeModels } from './home-models'
import { findModel, isHomeModel, speakerOf, useModels } from './speakers'
import { useMessages } from './use-messages'
import { useRoom } from './use-room'

const LAST_MODEL = 'last_selected_model'

export function HomeChatPage(props: PathParameters<'/chat-anywhere'>) {
  const { chatId, model } = props
  const room = useRoom(FREE_CHAT_ROOM, chatId)
  const chat = useConversation(room.loaded?.room.id ?? FREE_CHAT_ROOM, chatId)
  const messages = useMessages(chat.bloc)
  const models = useModels()
  const [picked, setPicked] = useState<Model>()
  const [title, setTitle] = useState(props.title)
  // Only a conversation that names no model takes the one that was chosen last.
  const lastPicked = useLoaded(async () => (model ? undefined : ((await Cache.stringGet(LAST_MODEL)) ?? '')))
  const selected = picked ?? findModel(models, model ?? lastPicked.data)
  const homeModel = useHomeModel(model ?? room.loaded?.room.model)
  const historyModel = messages?.chatHistory?.model
  return (
    <ConversationPage
      title={title ?? text('chat_anywhere')}
      chat={chat}
      messages={messages}
      room={room}
      failure={room.loaded?.error}
      model={selected}
      onModel={next => {
        setPicked(next)
        void Cache.setString(LAST_MODEL, next.id, { duration: 30 * DAY })
      }}
      onNewChat={() => setTitle(undefined)}
      speakerOf={useCallback(
        (answered: string | null) =>
          speakerOf(findModel(models, answered)) ?? homeModel ?? speakerOf(findModel(models, historyModel)),
        [models, homeModel, historyModel],
      )}
      carried={{ model: selected?.id ?? model }}
      takesPictures={(selected ?? homeModel)?.supportVision}
      draft={props.draft}
      firstQuestion={props.initMessage}
    />
  )
}

/** The entry of the home page for a text such as "v2@model|openai:gpt-4". */
function useHomeModel(model: string | undefined): HomeModelV2 | undefined {
  const key = model && isHomeModel(model) ? model.slice(model.lastIndexOf('v2@') + 3) : undefined
  const { data } = useLoaded(
    async () => (key === undefined ? undefined : await APIServer.customHomeModelsItemV2(key)),
    [key],
  )
  return useMemo(() => data ?? homeModels().find(offered => uniqueKey(offered) === key), [data, key])
}
