/** A static map as the map service draws it: `markers` is a point, `size` width*height. The same streets for the same point. */
export function drawMap(query: URLSearchParams): Response {
  const [width = 300, height = 150] = (query.get('size') ?? '').split('*').map((side) => parseInt(side) || undefined)
  const [lat = 0, lng = 0] = (query.get('markers') ?? '').split('|').at(-1)!.split(',').map(Number)
  const shift = Math.round((lat + lng) * 1000) % 60
  const streets = Array.from({ length: Math.ceil((width + height) / 60) + 1 }, (_, index) => {
    const at = index * 60 - (Math.abs(shift) || 20)
    return `M${at} 0L${at + 24} ${height}M0 ${at + 12}L${width} ${at - 18}`
  })
  const [x, y] = [width / 2, height / 2]
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="#eef0ea"/><path d="M0 ${height}Q${x} ${y + 30} ${width} ${height * 0.8}V${height}Z" fill="#bfdbe8"/><path d="${streets.join('')}" stroke="#fff" stroke-width="7" fill="none"/><path d="M${x} ${y}c-5-9-13-14-13-23a13 13 0 0 1 26 0c0 9-8 14-13 23Z" fill="#f66565"/><circle cx="${x}" cy="${y - 23}" r="5" fill="#fff"/></svg>`
  return new Response(svg, { headers: { 'content-type': 'image/svg+xml' } })
}
