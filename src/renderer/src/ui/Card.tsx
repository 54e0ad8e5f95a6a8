// A bordered panel.
import { type HTMLMotionProps, motion } from 'motion/react';
import { cx } from './cx';
import { staggerChild } from './motion';

export interface CardProps extends HTMLMotionProps<'div'> {
  padded?: boolean;
}

/** Inside a `stagger` container, cards enter one after another. */
export function Card({ padded = true, className, ...rest }: CardProps) {
  return (
    <motion.div
      variants={staggerChild}
      {...rest}
      className={cx(
        'rounded-card border border-line bg-surface shadow-card',
        padded && 'p-5',
        className,
      )}
    />
  );
}
