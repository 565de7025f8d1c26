/** The words for one kind of records. */
export interface RecordTexts {
  title: string
  // The labels of a card
  id: string
  type: string
  content: string
  addTime: string
  types: Record<1 | 2, { title: string; color: string }>
  /** Asks before one is deleted. */
  question: string
  confirm?: string
  /** Under the last one. */
  end: string
  /** Where there is none, if that says something else. */
  none?: string
}
