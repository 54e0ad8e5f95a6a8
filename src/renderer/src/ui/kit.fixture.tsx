// The page that kit.test.ts drives.
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { copyText } from '../lib/clipboard';
import { isolateNames } from '../lib/text-direction';
import {
  Button,
  Checkbox,
  DateField,
  Input,
  Modal,
  NumberPad,
  PhotoPicker,
  type UiHost,
  UiProvider,
} from '.';

const log: string[] = [];
Object.assign(window, { log, copyText });

const host: UiHost = {
  mediaUrl: (path) => path || null,
  pickImages: async () => [],
  savePicture: async ({ originalName }) => {
    log.push(`save ${originalName}`);
    return '';
  },
  notify: (kind, title, detail) => log.push([kind, title, detail].filter(Boolean).join(' | ')),
  spaces: 'Tables',
  reduceMotion: false,
};

function Page() {
  const [amount, setAmount] = useState('');
  const [pin, setPin] = useState('');
  const [price, setPrice] = useState('');
  const [open, setOpen] = useState<'none' | 'first' | 'second'>('none');
  const [day, setDay] = useState('2026-02-11');
  const [goods, setGoods] = useState(['Tea', 'Milk', 'Salt']);
  const [isShared, setShared] = useState(false);
  const share = (isOn: boolean) => {
    log.push(`share ${isOn}`);
    setShared(isOn);
  };
  Object.assign(window, { restock: () => flushSync(() => setGoods(['Oil', ...goods])) });
  return (
    <>
      <Button onClick={() => setOpen('first')}>Open</Button>
      <output data-testid="amount">{amount}</output>
      <NumberPad value={amount} onChange={setAmount} />
      <Input
        label="Price"
        type="number"
        step={0.01}
        value={price}
        onChange={({ target }) => setPrice(target.value)}
      />
      <PhotoPicker prefix="logo" value={null} onChange={() => {}} />
      <Modal open={open !== 'none'} onClose={() => setOpen('none')} title="First">
        <DateField value={day} onChange={setDay} aria-label="Day" />
        <Button data-autofocus onClick={() => setOpen('second')}>
          Go on
        </Button>
      </Modal>
      <Modal open={open === 'second'} onClose={() => setOpen('first')} title="Second" size="sm">
        <NumberPad
          variant="pin"
          value={pin}
          onChange={setPin}
          onSubmit={(value) => {
            log.push(`PIN ${value}`);
            // A PIN that starts with 5 is asked for again, like a new one.
            if (value.startsWith('5')) setPin('');
          }}
        />
      </Modal>
      <Checkbox checked={isShared} onChange={share}>
        Share
      </Checkbox>
      <ul>
        {goods.map((name, place) => (
          <li key={name} data-place={place}>
            <Button onClick={() => log.push(`weigh ${name}`)}>Weigh {name}</Button>
            <Button
              onClick={() => {
                log.push(`sell ${name}`);
                setGoods(goods.filter((other) => other !== name));
              }}
            >
              Sell
            </Button>
          </li>
        ))}
      </ul>
      <p data-testid="medicine">{`محمد 20 100 1234 الأمين · ${amount || 500} mg, 3 a day`}</p>
    </>
  );
}

const root = document.getElementById('root');
if (root) {
  isolateNames();
  createRoot(root).render(
    <UiProvider host={host}>
      <Page />
    </UiProvider>,
  );
}
