/** Undoes the escapes "%XX" and "%uXXXX", each of which stands for one character. */
export const unescapeText = (text: string) =>
  text.replace(/%u([\da-f]{4})|%([\da-f]{2})/gi, (_, wide?: string, narrow?: string) =>
    String.fromCharCode(parseInt(wide ?? narrow!, 16)),
  )
