/** How far a list follows the finger that pulls it: less and less, up to a limit. */
export function createDamping(allDistance: number) {
  const limit = 0.94 * allDistance
  let fraction = 0 // slow fingers move by less than a whole px at a time
  const pull = {
    /** The damped pull in px. */
    distance: 0,
    /** What turns the icon: it goes on when the list does not. */
    iconDistance: 0,
    move(by: number) {
      const dragNum = Math.max(0.9 * (1 - pull.distance / limit), 0)
      const wanted = dragNum * by + fraction
      fraction = wanted - Math.floor(wanted)
      pull.distance = Math.min(pull.distance + Math.floor(wanted), limit)
      pull.iconDistance += Math.floor(Math.max(dragNum, 0.1) * by)
    },
    reset() {
      pull.distance = pull.iconDistance = fraction = 0
    },
  }
  return pull
}
