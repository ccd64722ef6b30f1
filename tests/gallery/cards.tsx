/** The cards and pictures of the AI half. */

import { useState } from 'react'
import { HomeModelV2, modelOf, NotifyMessage, ServerModel, UserInfo } from '../../src/servers'
import {
  AccountQuotaCard,
  AudioPlayerController,
  AvatarSelector,
  Credit,
  EnhancedAudioPlayer,
  FilePreview,
  GalleryItemShareScreen,
  HomeModelItem,
  InviteCard,
  iconAndColors,
  ModelIndicator,
  ModelItem,
  NetworkImagePreviewer,
  NotifyMessageItem,
  NotifyMessageWidget,
  navigator,
  openModalBottomSheet,
  Page,
  Pagination,
  RandomAvatar,
  showSuccessMessage,
  TextItem,
  WeakTextButton,
} from '../../src/ui'
import { picture } from './pictures'

export const MODELS = [
  {
    id: 'openai:gpt-5',
    name: 'GPT 5',
    category: 'OpenAI',
    description: '通用，善推理',
    support_vision: true,
    support_reasoning: true,
    price_info: '{"input":2,"output":6}',
  },
  {
    id: 'openai:mini',
    name: '一个名字很长很长很长很长很长很长的模型',
    category: 'OpenAI',
    price_info: '免费',
  },
  {
    id: 'deepseek:v3',
    name: 'DeepSeek V3',
    category: '国产',
    description: '中文见长',
    is_new: true,
    support_search: true,
    price_info: '{"request":10}',
  },
  {
    id: 'qwen:max',
    name: 'Qwen Max',
    category: '国产',
    user_no_permission: true,
    price_info: '{"input":1,"request":3}',
  },
  { id: 'qwen:old', name: '停用的模型', category: '国产', disabled: true },
].map(model => modelOf(ServerModel.fromJson({ is_chat: true, is_image: false, ...model })))

const HOME_MODELS = ['墨客', '灵犀', '玄机'].map((name, index) =>
  HomeModelV2.fromJson({ id: String(index), name, type: index === 2 ? 'rooms' : 'model', avatar_url: null }),
)

const USER = UserInfo.fromJson({
  user: { id: 7, name: '甲', invite_code: 'AB12' },
  quota: { quota: 3_000_000, used: 250, rest: 1 },
  control: {},
})

const NOTICE = NotifyMessage.fromJson({
  id: 1,
  title: '新模型上线，推理更深、回答更快，欢迎试用体验',
  content: '第一行\n第二行\n第三行',
  created_at: '2026-01-01T03:30:00Z',
})

const player = new AudioPlayerController()
const tapped = () => showSuccessMessage('已选择')

export function Cards() {
  const [page, setPage] = useState(4)
  return (
    <Page title="卡片">
      <AccountQuotaCard userInfo={USER} onPaymentClosed={tapped} />
      <InviteCard userInfo={USER} />
      <div style={{ display: 'grid', gap: 12, padding: 15 }}>
        <div>
          <Credit count={2_400_000} plusPrefix unit=" 积分" color="orange" />
          <Credit count={980} plusPrefix unit=" 积分" />
        </div>
        <NotifyMessageItem message={NOTICE} onTap={tapped} />
        <NotifyMessageWidget
          title={<b>春节特惠</b>}
          body="充值积分八折，限时三天。"
          closable
          onClose={tapped}
          backgroundImage={picture('', 390, 85, 30)}
        />
        <div style={{ display: 'flex', gap: 4, background: 'var(--accent)', overflow: 'auto' }}>
          {HOME_MODELS.map((model, index) => (
            <ModelIndicator
              key={model.id}
              model={model}
              iconAndColor={iconAndColors[index]!}
              selected
              itemCount={3}
            />
          ))}
        </div>
        <div style={{ display: 'flex', gap: 8 }}>
          {[1, 2, 3, 4, 5].map(id => (
            <RandomAvatar key={id} id={id} size={50} usage="user" />
          ))}
        </div>
        <div style={{ display: 'flex', flexWrap: 'wrap' }}>
          <WeakTextButton
            title="头像"
            onPressed={() =>
              void openModalBottomSheet(close => (
                <AvatarSelector
                  usage="user"
                  randomIds={[1, 2]}
                  presetUrls={[picture('甲', 100, 100), picture('乙', 100, 100, 10)]}
                  onSelected={() => close()}
                />
              ))
            }
          />
          <WeakTextButton
            title="首页模型"
            onPressed={() =>
              void openModalBottomSheet(close => (
                <HomeModelItem models={HOME_MODELS} currentModelId="1" onSelected={() => close()} />
              ))
            }
          />
          <WeakTextButton
            title="分享图片"
            onPressed={() =>
              void navigator.pushPage(
                <GalleryItemShareScreen images={[picture('山水')]} prompt="水墨山水，远山如黛" />,
              )
            }
          />
        </div>
        <TextItem title="Prompt" text="水墨山水，远山如黛，近水含烟，一叶扁舟" />
        <FilePreview name="命例集.pdf" extension="pdf" />
        <FilePreview name="笔记.txt" extension="txt" alignment="start" />
        <EnhancedAudioPlayer controller={player} loading={false} />
        <EnhancedAudioPlayer controller={player} loading />
        <Pagination numberOfPages={10} currentPage={page} onPageChanged={setPage} />
        <NetworkImagePreviewer url={picture('山水', 360, 200)} />
        <NetworkImagePreviewer url={picture('上色', 360, 200, 300)} source={picture('旧照', 360, 200, 40)} />
        <NetworkImagePreviewer url="https://pictures.example/none.png" imageOnly />
      </div>
      <ModelItem models={MODELS} currentModelId="v3" onSelected={tapped} />
    </Page>
  )
}
