import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '@/ui/IconButton';
import { TextField, type TextFieldProps } from '@/ui/TextField';

/** A password for somebody else: the browser neither fills it in nor offers to keep it. */
export function PasswordField({
  startsVisible = false,
  ...field
}: TextFieldProps & { startsVisible?: boolean }) {
  const [isVisible, setVisible] = useState(startsVisible);
  return (
    <TextField
      {...field}
      type={isVisible ? 'text' : 'password'}
      autoComplete="new-password"
      end={
        <IconButton
          icon={isVisible ? EyeOff : Eye}
          size="sm"
          label={isVisible ? 'Sembunyikan password' : 'Tampilkan password'}
          onClick={() => setVisible(!isVisible)}
        />
      }
    />
  );
}
