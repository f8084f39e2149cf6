import { mask, MASK } from '../../logging/mask';
import { Msg } from './msg';
import { FieldName, wireKeys } from './wire-keys';

const secrets =
  'BNGMPK CCN CPP CVV DPJWT EC3DT ECCVV ECKHS EP GGLMPK JWT PW SUAK SUAT SUID SURT SUSC TEP'.split(' ');

describe('Messages in logs', () => {
  it.each([
    ['messages', (name: FieldName) => Object.assign(new Msg('J'), { [name]: 'x' })],
    ['frames', (name: FieldName) => `=J{"${wireKeys[name]}":"x"}`],
    ['records', (name: FieldName) => ({ [name]: 'x' })],
  ])('mask the secret fields of %s and no others', (_, shape) => {
    const masked = (Object.keys(wireKeys) as FieldName[]).filter((name) =>
      JSON.stringify(mask(shape(name))).includes(MASK),
    );
    expect(masked.map((name) => wireKeys[name]).sort()).toEqual(secrets);
  });
});
