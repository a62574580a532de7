/*
 * Lets an administrator set the point and radius for checking in, and whether an account is bound
 * to one device. The values live in the form held by the parent: each control reports only the
 * fields it changes through onChange. The point can be typed, taken from the device or picked on
 * the map, and the map works on a marker of its own until its position is taken over.
 */
import { LocateFixed } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { IconButton } from '@/ui/IconButton';
import { NumberField } from '@/ui/NumberField';
import { Slider } from '@/ui/Slider';
import { Switch } from '@/ui/Switch';
import type { Point } from '../gps/gpsRules';
import { DEFAULT_ATTENDANCE_SETTINGS } from '../shared/attendanceSettings';
import { locateCurrentPosition } from './locateCurrentPosition';
import { MapPanel } from './MapPanel';
import type { SettingsForm } from './settingsForm';

export interface RulesProps {
  form: SettingsForm;
  onChange: (change: Partial<SettingsForm>) => void;
}

/** Where teachers check in, and with which device. */
export function LocationRules({ form, onChange }: RulesProps) {
  // Doubles as the open state of the map: null means closed. Being apart from the form, a marker
  // that is moved and then abandoned leaves the form as it was.
  const [marker, setMarker] = useState<Point | null>(null);
  async function locate() {
    const fix = await locateCurrentPosition();
    // Copies the two coordinates alone, so that the accuracy of the fix doesn't end up in the
    // form. Without a fix the form stays as it is.
    if (fix) onChange({ lat: fix.lat, lng: fix.lng });
  }
  // The map opens at the form's point, and each empty coordinate falls back to its default by
  // itself; a 0 counts as filled in. The device switch shows as on unless the value is exactly
  // false, so a setting that was never stored reads as on.
  return (
    <div className="space-y-4">
      <Card
        title="Pusat GPS Gerbang Sekolah"
        note="Pusat radius absensi"
        actions={
          <>
            <IconButton icon={LocateFixed} label="Gunakan Lokasi Saat Ini" onClick={() => void locate()} />
            <Button
              onClick={() =>
                setMarker({
                  lat: form.lat ?? DEFAULT_ATTENDANCE_SETTINGS.lat,
                  lng: form.lng ?? DEFAULT_ATTENDANCE_SETTINGS.lng,
                })
              }
            >
              Buka Peta
            </Button>
          </>
        }
      >
        <div className="grid grid-cols-2 gap-3">
          <NumberField
            label="Latitude"
            min={-90}
            max={90}
            value={form.lat}
            onChange={lat => onChange({ lat })}
          />
          <NumberField
            label="Longitude"
            min={-180}
            max={180}
            value={form.lng}
            onChange={lng => onChange({ lng })}
          />
        </div>
        <Slider
          label="Radius Maksimal Absen:"
          figure={<b className="font-semibold text-ink">{form.radius_meter} Meter</b>}
          min={10}
          max={500}
          step={10}
          value={form.radius_meter}
          onChange={radius_meter => onChange({ radius_meter })}
          className="mt-5"
        />
        <p className="flex justify-between gap-3 text-muted text-xs">
          <span>10m (Sangat Ketat)</span>
          <span>500m (Sangat Longgar)</span>
        </p>
      </Card>
      <Card title="Sistem Keamanan Anti-Fraud" note="Konfigurasi ketat untuk menghindari kecurangan">
        <Switch
          label="Pengikatan Perangkat (Device Binding)"
          hint={
            'Mencegah fitur "Titip Absen" dengan mengunci 1 akun hanya untuk 1 HP. Bila seorang guru berganti HP: matikan, tunggu ia absen sekali, lalu nyalakan lagi.'
          }
          checked={form.anti_titip_absen !== false}
          onChange={anti_titip_absen => onChange({ anti_titip_absen })}
        />
      </Card>
      <MapPanel
        point={marker}
        radius={form.radius_meter}
        onMove={setMarker}
        onTake={point => {
          // Puts the point into the form, then closes the map by clearing the marker.
          onChange(point);
          setMarker(null);
        }}
        onClose={() => setMarker(null)}
      />
    </div>
  );
}
