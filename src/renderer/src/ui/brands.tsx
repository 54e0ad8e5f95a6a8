// The logos of payment schemes and of the sign-in provider, in the brands' own colours.

// The dark blues and the grey are unreadable on a dark surface, so they have a second shade.
const PAYPAL_NAVY = 'light-dark(#003087, #FFFFFF)';
/**
 * `light-dark()` takes its first colour under a light colour scheme and its second under a dark
 * one, so the logos follow the theme without rendering again.
 */
const VISA_BLUE = 'light-dark(#1A1F71, #FFFFFF)';
const UPI_GREY = 'light-dark(#5F6368, #E8EAED)';

/**
 * Which of these fonts is used depends on the system. The logos below therefore fix the width of
 * their text with `textLength`, which stretches or squeezes the letters to fit.
 */
const HEAVY_ITALIC = {
  fontFamily: "'Arial Black', 'Segoe UI', Arial, sans-serif",
  fontStyle: 'italic',
  fontWeight: 900,
};

/**
 * Hidden from screen readers, so whatever surrounds it has to supply the name. The navy shape
 * comes second because it must cover part of the light blue one.
 */
export function PayPalMark({ size = 24 }: { size?: number }) {
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" aria-hidden="true" className="shrink-0">
      <path
        fill="#009CDE"
        fillRule="evenodd"
        d="M10.1 6.2h6.3c3.3 0 5.2 1.8 4.7 4.8-.6 3.6-3.1 5.4-6.6 5.4h-1.9l-.9 5.4a.7.7 0 0 1-.7.6H7.4a.5.5 0 0 1-.5-.6L9.3 6.9a.8.8 0 0 1 .8-.7Z"
      />
      <path
        style={{ fill: PAYPAL_NAVY }}
        fillRule="evenodd"
        d="M7 1.6h6.4c3.3 0 5.3 1.8 4.8 4.8-.6 3.7-3.2 5.5-6.7 5.5H9.3l-1 6.2a.7.7 0 0 1-.7.6H3.9a.5.5 0 0 1-.5-.6L6.2 2.3A.8.8 0 0 1 7 1.6Z"
      />
    </svg>
  );
}

/**
 * The outer span carries the name and the visible text is hidden, so "PayPal" is read once and not
 * in two halves. The text scales with the mark: a height of 18 gives a font size of about 15.5
 * pixels.
 */
export function PayPalWordmark({ height = 18 }: { height?: number }) {
  return (
    <span role="img" aria-label="PayPal" className="inline-flex items-center gap-1">
      <PayPalMark size={height} />
      <span
        aria-hidden="true"
        style={{
          fontSize: height * 0.86,
          lineHeight: 1,
          fontWeight: 800,
          letterSpacing: '-0.02em',
        }}
      >
        <span style={{ color: PAYPAL_NAVY }}>Pay</span>
        <span style={{ color: '#0070E0' }}>Pal</span>
      </span>
    </span>
  );
}

/**
 * Only the height is set; the width follows from the view box, so 20 gives about 55 pixels. The
 * text ends at x = 46, just short of the triangles, which begin at 48. The orange one is drawn
 * last and leaves a strip of the green one visible at its right.
 */
export function UpiLogo({ height = 20 }: { height?: number }) {
  return (
    <svg height={height} viewBox="0 0 72 26" role="img" aria-label="UPI" className="shrink-0">
      <text
        x="0"
        y="21"
        fontSize="22"
        textLength="46"
        lengthAdjust="spacingAndGlyphs"
        style={{ ...HEAVY_ITALIC, fill: UPI_GREY }}
      >
        UPI
      </text>
      <path fill="#097939" d="M58 2l8 11-14 11z" />
      <path fill="#ED752E" d="M54 2l8 11-14 11z" />
    </svg>
  );
}

/**
 * The text is 58 units wide and centred on 32, so it runs from 3 to 61 inside the 64 of the view
 * box.
 */
export function VisaLogo({ height = 18 }: { height?: number }) {
  return (
    <svg height={height} viewBox="0 0 64 22" role="img" aria-label="Visa" className="shrink-0">
      <text
        x="32"
        y="19"
        fontSize="22"
        textAnchor="middle"
        textLength="58"
        lengthAdjust="spacingAndGlyphs"
        style={{ ...HEAVY_ITALIC, fill: VISA_BLUE }}
      >
        VISA
      </text>
    </svg>
  );
}

/** Four arcs of one ring, and the bar. */
export function GoogleMark({ size = 18 }: { size?: number }) {
  // The arcs are strokes along a circle of radius 18 around the centre (24, 24). The bar is a
  // filled shape drawn after them, so it covers the end of the blue arc.
  return (
    <svg width={size} height={size} viewBox="0 0 48 48" aria-hidden="true" className="shrink-0">
      <g fill="none" strokeWidth="8.5">
        <path stroke="#EA4335" d="M36.7 11.3A18 18 0 0 0 8 15.9" />
        <path stroke="#FBBC05" d="M8.2 15.5a18 18 0 0 0 0 17" />
        <path stroke="#34A853" d="M8 32.1a18 18 0 0 0 27.8 5.3" />
        <path stroke="#4285F4" d="M35.5 37.7A18 18 0 0 0 42 24" />
      </g>
      <path fill="#4285F4" d="M24 19.8h22.1a22 22 0 0 1 .1 8.4H24z" />
    </svg>
  );
}
