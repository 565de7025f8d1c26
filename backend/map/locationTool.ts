/** Stands in for the map provider's own picker, which old phones show in a frame: it finds places and posts the chosen one. */
const page = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>选择位置</title>
<style>
  body { margin: 0; font: 15px/1.4 sans-serif; color: #333; }
  form { position: sticky; top: 0; padding: 8px; background: #f1f1f1; }
  input { box-sizing: border-box; width: 100%; height: 44px; padding: 0 12px; border: 0; border-radius: 6px; font: inherit; }
  button { display: block; width: 100%; min-height: 60px; padding: 8px 16px; border: 0; border-bottom: 1px solid #e8e6e6; background: #fff; font: inherit; text-align: left; }
  small { display: block; color: #666; }
</style>
<form><input type="search" placeholder="搜索地点" aria-label="搜索地点"></form>
<main></main>
<script>
  var query = new URLSearchParams(location.search)
  var at = query.get('coord') || '22.54286,114.05956'
  var turn = 0
  function ask(path, done) {
    var mine = ++turn
    fetch('/ws/' + path).then(function (answer) { return answer.json() }).then(function (answer) { if (mine === turn) done(answer) })
  }
  function show(places) {
    document.querySelector('main').replaceChildren.apply(document.querySelector('main'), places.map(function (place) {
      var row = document.createElement('button')
      var note = document.createElement('small')
      note.textContent = place.address
      row.append(place.title, note)
      row.onclick = function () {
        var city = place.city || (place.ad_info ? place.ad_info.city : '')
        parent.postMessage({ module: 'locationPicker', latlng: place.location, poiname: place.title, poiaddress: place.address, cityname: city }, '*')
      }
      return row
    }))
  }
  function showAround() {
    ask('geocoder/v1/?get_poi=1&location=' + at, function (answer) {
      var point = answer.result
      show([{ title: '我的位置', address: point.ad_info.name, location: point.location }].concat(point.pois))
    })
  }
  document.querySelector('input').oninput = function () {
    if (!this.value) return showAround()
    ask('place/v1/suggestion/?location=' + at + '&keyword=' + encodeURIComponent(this.value), function (answer) { show(answer.data) })
  }
  document.querySelector('form').onsubmit = function () { return false }
  showAround()
</script>
</html>`

export const serveLocationTool = () => new Response(page, { headers: { 'content-type': 'text/html; charset=utf-8' } })
