// Drawn to stand beside the outline icons of Ionicons: a grid of 512, round
// strokes 32 wide, no fill.
function icon(path: string): string {
  return `data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512' class='ionicon ionicon-stroke-width' fill='none' stroke='currentColor' stroke-width='32' stroke-linecap='round' stroke-linejoin='round'><path d='${path}'/></svg>`;
}

// A radius of 16 or less gives a solid dot.
function circle(x: number, y: number, radius: number): string {
  const half = `a${radius} ${radius} 0 1 0 0 `;
  return `M${x} ${y - radius}${half}${2 * radius}${half}${-2 * radius}`;
}

const closedBook =
  'M416 464V64a16 16 0 0 0-16-16H144a48 48 0 0 0-48 48v320a48 48 0 0 0 48 48zM416 368H144a48 48 0 0 0-48 48';

export const icons: Record<string, string> = {
  'nav-bible': icon(closedBook + 'M256 112v192M192 176h128'),
  'nav-message': icon(circle(256, 96, 56) + 'M64 216h384l-48 96H112zM176 312v160h160V312'),
  'nav-kor': icon(
    'M160 176H64v-48a48 48 0 0 1 96 0v288a48 48 0 0 0 96 0v-32h208v32a48 48 0 0 1-48 48H208M112 80h240a48 48 0 0 1 48 48v256M224 176h112M224 272h112',
  ),
  'nav-books': icon('M64 80h96v368H64zM160 160h96v288h-96zM304 112l80-20 84 328-80 20z'),
  'nav-dictionaries': icon(closedBook + 'M184 304l72-192 72 192M205 248h102'),
  'nav-songs': icon('M192 400V128l256-64v272' + circle(136, 400, 56) + circle(392, 336, 56)),
  'nav-poems': icon('M64 464 288 224M140 382C96 208 224 64 448 48c8 80-8 136-40 184h-72l32 48c-56 72-136 102-228 102z'),
  'nav-notes': icon(
    'M288 448H112a48 48 0 0 1-48-48V112a48 48 0 0 1 48-48h288a48 48 0 0 1 48 48v176zV336a48 48 0 0 1 48-48h112M160 176h192M160 272h64',
  ),
  'nav-highlights': icon('M64 464h384M192 208 336 64l112 112-144 144zl-16 80-80 80h112l16-16 80-32'),
  'nav-bookmarks': icon('M384 464 256 352 128 464V96a48 48 0 0 1 48-48h160a48 48 0 0 1 48 48z'),
  'nav-stats': icon('M64 304h80v144H64zM216 192h80v256h-80zM368 64h80v384h-80z'),
  'nav-settings': icon(
    'M220 100l3-49h66l3 49l49 20l37-32l46 46l-32 37l20 49l49 3v66l-49 3l-20 49l32 37l-46 46l-37-32l-49 20l-3 49h-66l-3-49l-49-20l-37 32l-46-46l32-37l-20-49l-49-3v-66l49-3l20-49l-32-37l46-46l37 32z' +
      circle(256, 256, 72),
  ),

  'header-burger': icon('M80 144h352M80 256h352M80 368h352'),
  'header-more': icon(circle(256, 112, 16) + circle(256, 256, 16) + circle(256, 400, 16)),
  'header-tick': icon('M416 128 192 384l-96-96'),
  'header-fullscreen': icon('M192 80H80v112M320 80h112v112M192 432H80V320M320 432h112V320'),

  'general-add-new': icon('M256 96v320M96 256h320'),
  'general-arrow-left': icon('M320 112 176 256l144 144'),
  'general-arrow-right': icon('M192 112l144 144-144 144'),
  'general-close': icon('M112 112l288 288M400 112 112 400'),
  'general-download': icon('M256 64v256M160 224l96 96 96-96M64 336v64a48 48 0 0 0 48 48h288a48 48 0 0 0 48-48v-64'),
  'general-refresh': icon('M432 80v112H320M420 192A176 176 0 1 0 426 304'),
  'general-sort': icon('M128 96v320M64 352l64 64 64-64M256 128h192M256 256h128M256 384h64'),
  'general-trashbin': icon(
    'M80 128h352M192 128V96a32 32 0 0 1 32-32h64a32 32 0 0 1 32 32v32M112 128l18 288a32 32 0 0 0 32 32h188a32 32 0 0 0 32-32l18-288M208 208v160M304 208v160',
  ),

  'txt-align-left': icon('M64 112h384M64 208h240M64 304h384M64 400h240'),
  'txt-align-center': icon('M64 112h384M136 208h240M64 304h384M136 400h240'),
  'txt-align-justify': icon('M64 112h384M64 208h384M64 304h384M64 400h384'),
  'txt-fontsize': icon('M32 416 144 112l112 304M73 304h142M312 416l84-208 84 208M340 346h112'),

  'settings-functionality': icon(
    'M64 144h192M352 144h96M64 368h64M224 368h224' + circle(304, 144, 48) + circle(176, 368, 48),
  ),
  'settings-content': icon('M256 64 448 160 256 256 64 160zM64 256l192 96 192-96M64 352l192 96 192-96'),
  'settings-account': icon(circle(256, 160, 96) + 'M80 448c0-80 80-128 176-128s176 48 176 128z'),
  'settings-help': icon(circle(256, 256, 192) + 'M200 208c0-72 112-72 112 0 0 48-56 40-56 80' + circle(256, 352, 4)),
  'settings-about': icon(circle(256, 256, 192) + 'M224 240h32v112M208 352h96' + circle(256, 164, 4)),
};
