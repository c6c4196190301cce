/*
 * Holds the line shown when there are no favourites.
 */
import { section } from './catalogue'

export const filter = section({
  noCollectContent: ['暂无收藏', '暫無收藏', 'No favorites', 'お気に入りはありません'],
})
