/** The back-end writes one id in capitals here and in small letters there. */
export const isSameId = (one: unknown, other: unknown) => String(one).toLowerCase() === String(other).toLowerCase()
