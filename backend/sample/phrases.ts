import type { CommonWord } from '../../src/common/api/records/chat.ts'

/** The phrases that everybody begins with. */
export const phrases: Pick<CommonWord, 'content' | 'type'>[] = [
  { type: 2, content: '您好，看到您在找房，我这边有合适的房源。' },
  { type: 1, content: '您好，请问房子还在吗？方便的话想约个时间看房。' },
  { type: 2, content: '房子离地铁站步行五分钟，家电齐全，可以拎包入住，随时看房。<br />需要的话我先发几张照片给您。' },
  { type: 2, content: '请问您预计什么时候入住？一共几个人住呢？' },
  { type: 1, content: '请问水电费怎么算？可以养宠物吗？' },
  { type: 0, content: '好的，到了给您打电话[OK]' },
]
