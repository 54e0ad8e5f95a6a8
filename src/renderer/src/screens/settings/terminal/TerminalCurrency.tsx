// The currency that the card terminal charges in, which must be the shop's.
import { digitsOf } from '@shared/values';
import { useState } from 'react';
import { CURRENCIES, findCurrency } from '../../../lib/currencies';
import { currencyCode } from '../../../lib/format';
import { Button, Input, Notice, Select } from '../../../ui';
import type { FieldsProps } from './TerminalFields';

/**
 * Stands for "not in the list" within the select. It must differ from every currency number, and
 * `choose` keeps it from being saved.
 */
const OTHER = 'other';

/**
 * The option's value is the currency's number, not its letter code, because the number is what the
 * terminal config stores.
 */
const OPTIONS = [
  ...CURRENCIES.map(({ code, label, numeric }) => ({
    value: numeric,
    label: `${code} — ${label} (${numeric})`,
  })),
  { value: OTHER, label: 'Another currency' },
];

const isListed = (number: string) => CURRENCIES.some(({ numeric }) => numeric === number);

export function TerminalCurrency({ config, save }: FieldsProps) {
  const { currencyNumeric: sent } = config;
  // A saved number that isn't in the list opens the text field at once. This is read on mount
  // only; later changes go through `choose`.
  const [isTyping, setTyping] = useState(!isListed(sent));
  // The field starts with the saved number only if the list can't show it.
  const [number, setNumber] = useState(isListed(sent) ? '' : sent);
  const code = currencyCode();
  const shopCurrency = findCurrency(code);
  // If the shop's currency is in the list, the numbers must match: a shop with 414 and a terminal
  // with 840 gets the warning. If it isn't, there is no number to compare with, and only a listed
  // one is known to be wrong.
  const isWrong = shopCurrency ? shopCurrency.numeric !== sent : isListed(sent);

  function choose(currencyNumeric: string) {
    setTyping(currencyNumeric === OTHER);
    // Choosing "Another currency" just opens the field. The old number stays in force until three
    // digits are typed and the field loses the focus.
    if (currencyNumeric !== OTHER) void save({ currencyNumeric });
  }

  return (
    <>
      <div className="flex items-start gap-3 narrow:flex-col">
        <Select
          label="Currency sent to the terminal"
          className="w-full"
          options={OPTIONS}
          value={isTyping ? OTHER : sent}
          onChange={({ target }) => choose(target.value)}
        />
        {isTyping && (
          <Input
            label="Its three-digit number"
            className="w-full"
            inputMode="numeric"
            placeholder="e.g. 414"
            hint="The ISO 4217 number. Your bank can tell you."
            error={number && number.length < 3 ? 'Enter all three digits.' : null}
            value={number}
            onChange={({ target }) => setNumber(digitsOf(target.value).slice(0, 3))}
            onBlur={() => number.length === 3 && save({ currencyNumeric: number })}
          />
        )}
      </div>
      {isWrong && (
        <Notice
          tone="warn"
          action={
            shopCurrency ? (
              <Button size="sm" onClick={() => choose(shopCurrency.numeric)}>
                Use {code}
              </Button>
            ) : (
              !isTyping && (
                <Button size="sm" onClick={() => choose(OTHER)}>
                  Enter its number
                </Button>
              )
            )
          }
        >
          The shop charges in {code}, but the terminal is sent another currency.
        </Notice>
      )}
    </>
  );
}
