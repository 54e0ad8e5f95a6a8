// The last two buttons of a dialog's footer: Cancel and the main action.
import { Button, type ButtonProps } from './Button';

interface FormButtonsProps extends ButtonProps {
  onCancel: () => void;
}

/** The other props are the main button's. With `form`, it submits the form of that id. */
export function FormButtons({ onCancel, ...main }: FormButtonsProps) {
  return (
    <>
      <Button disabled={main.loading} onClick={onCancel}>
        Cancel
      </Button>
      <Button variant="primary" type={main.form ? 'submit' : 'button'} {...main} />
    </>
  );
}
