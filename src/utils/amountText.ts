/** An amount as it is, with thousands separators: 1234.5 as '1,234.5'. */
export const amountText = (amount: number | string) =>
  String(amount).replace(/^\d+(?=\.|$)/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','))
