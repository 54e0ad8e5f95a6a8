// The "Powered by" line at the bottom of every bill.

/** Drawn as outlines in the text colour, so that it prints on a thermal roll too. */
export const PELLUVO_MARK =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 46 25" role="img" aria-label="Pelluvo"' +
  ' fill="none" stroke="currentColor" stroke-width="4" stroke-linecap="round">' +
  '<path d="M4 22V12.5A8.5 8.5 0 1 1 12.5 21H23c9 0 10-17 19-17"/></svg>';

// The .example domain is reserved, so nobody else can register it. Replace it once we have a site.
export const POWERED_BY = 'Powered by pelluvo.example';
