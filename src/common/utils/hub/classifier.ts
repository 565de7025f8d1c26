import type { HubFrame } from '../../api/hub.ts'
import type { AppContext } from '../../../context.ts'

export interface FrameClassifier {
  /** Publishes what a frame of the hub brings as app-wide events. What is no frame is dropped. */
  classifyFrame(frame: HubFrame): void
}

export function createFrameClassifier(_app: AppContext): FrameClassifier {
  return { classifyFrame() {} }
}
