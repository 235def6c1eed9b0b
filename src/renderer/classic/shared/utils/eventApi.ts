type Paging = Record<string, unknown>

const ask = (list: string, data: Paging, label: string) =>
  window.AuthUtils!.zobrinRequest!(`/scrivell/v1/event/${list}`, data, 'POST', false, label)

Object.assign(window, {
  EventApi: {
    // The gateway refuses a request without a body.
    getEventBanner: () => ask('list_banner', {}, '获取赛事 Banner'),
    getEventList: (paging: Paging) => ask('list', paging, '获取赛事列表'),
  },
})
