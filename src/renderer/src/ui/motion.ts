// The animation presets that all screens share.
import type { Transition, Variants } from 'motion/react';

export const springSnappy: Transition = { type: 'spring', stiffness: 520, damping: 34, mass: 0.7 };

export const easeQuick: Transition = { duration: 0.14, ease: [0.4, 0, 0.2, 1] };

/** A list whose `staggerChild` children enter one after another; times in seconds. */
export function stagger(delayChildren = 0.02, staggerChildren = 0.028): Variants {
  return {
    hidden: { opacity: 0 },
    show: { opacity: 1, transition: { delayChildren, staggerChildren } },
    exit: { opacity: 0 },
  };
}

export const staggerChild: Variants = {
  hidden: { opacity: 0, y: 14, scale: 0.98 },
  show: { opacity: 1, y: 0, scale: 1, transition: springSnappy },
  exit: { opacity: 0, scale: 0.98, transition: easeQuick },
};

export const modalBackdrop: Variants = {
  hidden: { opacity: 0 },
  show: { opacity: 1, transition: { duration: 0.16 } },
  exit: { opacity: 0, transition: { duration: 0.14 } },
};

export const modalPanel: Variants = {
  hidden: { opacity: 0, scale: 0.965, y: 16 },
  show: { opacity: 1, scale: 1, y: 0, transition: { type: 'spring', stiffness: 400, damping: 32 } },
  exit: { opacity: 0, scale: 0.98, y: 8, transition: { duration: 0.14 } },
};

export const toastVariants: Variants = {
  hidden: { opacity: 0, y: 20, scale: 0.95 },
  show: { opacity: 1, y: 0, scale: 1, transition: springSnappy },
  exit: { opacity: 0, x: 40, scale: 0.96, transition: easeQuick },
};
