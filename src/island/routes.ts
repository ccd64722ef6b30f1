/** The screens of the creative island. */
import { coming, type Screens } from '../ui'

export const ISLAND_SCREENS = {
  '/creative-draw': coming('创作岛'),
  '/creative-gallery': coming('作品广场'),
  '/creative-draw/gallery/:id': coming('作品'),
  '/creative-draw/create': coming('绘图'),
  '/creative-draw/create-upscale': coming('超分辨率'),
  '/creative-draw/create-colorize': coming('图片上色'),
  '/creative-draw/create-video': coming('图生视频'),
  '/creative-draw/artistic-text': coming('艺术二维码'),
  '/creative-draw/artistic-wordart': coming('艺术字'),
  '/creative-island/history': coming('我的创作'),
  '/creative-island/models': coming('模型'),
  '/creative-island/:id/history/:item_id': coming('创作详情'),
  '/prompt-editor': coming('提示语'),
  '/lab/avatar-selector': coming('选择头像'),
  '/lab/draw-board': coming('画板'),
  '/lab/user-center': coming('用户中心'),
} satisfies Partial<Screens>
