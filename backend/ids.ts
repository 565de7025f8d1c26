import { createHash } from 'node:crypto'

/** The app writes ids in capitals, too. */
export const sameId = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/** The same id for the same name, in every world. */
export const idOf = (name: string) =>
  createHash('md5')
    .update(name)
    .digest('hex')
    .replace(/(.{8})(.{4})(.{4})(.{4})(.{12})/, '$1-$2-$3-$4-$5')
