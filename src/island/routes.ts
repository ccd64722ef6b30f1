/** The screens of the creative island. They come when one of their paths is opened. */
import type { Screens } from '../ui'

const drawing = () => import('./order')
const galleries = () => import('./galleries')
const lab = () => import('./lab')

export const ISLAND_SCREENS = {
  '/creative-draw': {
    title: '创作岛',
    load: async () => (await import('./draw-list-screen')).DrawListScreen,
  },
  '/creative-gallery': { title: '绘玩', load: async () => (await galleries()).GalleryScreen },
  '/creative-draw/gallery/:id': { title: '', load: async () => (await galleries()).GalleryItemScreen },
  '/creative-draw/create': { title: '', load: async () => (await drawing()).DrawCreateScreen },
  '/creative-draw/create-upscale': {
    title: '高清修复',
    load: async () => (await drawing()).CreateUpscaleScreen,
  },
  '/creative-draw/create-colorize': {
    title: '旧照片上色',
    load: async () => (await drawing()).CreateColorizeScreen,
  },
  '/creative-draw/create-video': { title: '图生视频', load: async () => (await drawing()).CreateVideoScreen },
  '/creative-draw/artistic-text': { title: '', load: async () => (await drawing()).ArtisticQRScreen },
  '/creative-draw/artistic-wordart': {
    title: '艺术字',
    load: async () => (await drawing()).ArtisticWordArtScreen,
  },
  '/creative-island/history': { title: '我的创作', load: async () => (await galleries()).MyCreationScreen },
  '/creative-island/models': {
    title: 'Creation Island History',
    load: async () => (await lab()).CreativeModelScreen,
  },
  '/creative-island/:id/history/:item_id': {
    title: '',
    load: async () => (await galleries()).MyCreationItemPage,
  },
  '/prompt-editor': { title: '角色设定', load: async () => (await lab()).PromptScreen },
  '/lab/avatar-selector': { title: '头像', load: async () => (await lab()).AvatarSelectorScreen },
  '/lab/draw-board': { title: '画板', load: async () => (await lab()).DrawboardScreen },
  '/lab/user-center': { title: '我的信息', load: async () => (await lab()).UserCenterScreen },
} satisfies Partial<Screens>
