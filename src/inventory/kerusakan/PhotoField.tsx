import { shrinkPhoto } from '@/core/lib/photos';
import { FileField } from '@/ui/FileField';
import { PHOTO_KINDS } from '../assets/photoRules';

interface PhotoFieldProps {
  label: string;
  value: File | null;
  onChange: (photo: File | null) => void;
}

/** A photo of damage or of its repair. It is made smaller, whatever its size: phones take larger ones than a corridor's signal carries. */
export const PhotoField = ({ label, ...field }: PhotoFieldProps) => (
  <FileField
    {...field}
    label={
      <>
        {label} <span className="font-normal text-muted">(opsional)</span>
      </>
    }
    accept={PHOTO_KINDS}
    shrink={shrinkPhoto}
  />
);
