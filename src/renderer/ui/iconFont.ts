import source from 'virtual:icon-font'

// Added here rather than in a style sheet, so that the first paint doesn't wait for it.
document.fonts.add(new FontFace('Material Symbols Rounded', `url(${source})`, { display: 'block' }))
