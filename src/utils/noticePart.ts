import { defineAsyncComponent, type Component } from 'vue'

const RETRY_MS = 1000

/** A part that shows by itself. Nobody can ask for it again, so it is fetched until its file is there. */
export const noticePart = <Part extends Component>(loader: () => Promise<{ default: Part }>) =>
  defineAsyncComponent<Part>({ loader, onError: (_, retry) => void setTimeout(retry, RETRY_MS) })
