// Builds the methods of the `api` object from a route name and its payload fields.
import type { PayloadOf, ResponseOf, RouteName } from '@shared/routes';
import { call, type Payload, quiet, type Send } from '../client';

type Fields<Name extends RouteName> = NonNullable<PayloadOf<Name>>;

/** One argument per field, in order. An optional field gives an optional argument. */
type Arguments<Record, Names> = Names extends readonly [infer First, ...infer Rest]
  ? First extends keyof Record
    ? undefined extends Record[First]
      ? [value?: Record[First], ...rest: Arguments<Record, Rest>]
      : [value: Record[First], ...rest: Arguments<Record, Rest>]
    : never
  : [];

export interface MethodMaker {
  /** The method takes the payload as it is, or nothing where the route takes nothing. */
  <Name extends RouteName>(route: Name): (...payload: Payload<Name>) => Promise<ResponseOf<Name>>;
  /** The method takes these fields of the payload as its arguments. */
  <Name extends RouteName, const Names extends readonly (keyof Fields<Name>)[]>(
    route: Name,
    ...fields: Names
  ): (...values: Arguments<Fields<Name>, Names>) => Promise<ResponseOf<Name>>;
}

function createMethodMaker(send: Send): MethodMaker {
  const make =
    (route: RouteName, ...fields: string[]) =>
    (...values: unknown[]) =>
      send(
        route,
        (fields.length > 0
          ? Object.fromEntries(fields.map((field, i) => [field, values[i]]))
          : values[0]) as never,
      );
  return make as MethodMaker;
}

/** A failure shows an error toast. */
export const method = createMethodMaker(call);

/** A failure shows no toast: the caller reports it on its own screen. */
export const quietMethod = createMethodMaker(quiet);
