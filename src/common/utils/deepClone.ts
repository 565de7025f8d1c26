/** A copy that shares nothing with the value. Its kind stays: a date is a date, a record keeps its prototype. */
export function deepClone<Value>(value: Value): Value
export function deepClone(value: unknown): unknown {
  if (typeof value === 'function') {
    const copy = function (this: unknown, ...args: unknown[]): unknown {
      return value.apply(this, args)
    }
    return copyMembers(value, copy)
  }
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Date) return new Date(value)
  if (value instanceof RegExp) return new RegExp(value)
  return copyMembers(value, Array.isArray(value) ? [] : (Object.create(Object.getPrototypeOf(value)) as object))
}

function copyMembers(from: object, to: object) {
  for (const [name, member] of Object.entries(from))
    (to as Record<string, unknown>)[name] = deepClone(member as unknown)
  return to
}
